type HasId = { id: string };

export const appendRecords = <Item extends HasId>(list: Item[], ...added: Item[]): Item[] => [
  ...removeById(list, ...added.map(({ id }) => id)),
  ...added,
];

export const prependRecords = <Item extends HasId>(list: Item[], ...added: Item[]): Item[] => [
  ...added,
  ...removeById(list, ...added.map(({ id }) => id)),
];

export function removeById<Item extends HasId>(list: Item[], ...ids: string[]): Item[] {
  const removedIds = new Set(ids);
  return list.filter(({ id }) => !removedIds.has(id));
}

/** If several records have the same id, only the last one is kept. */
export const removeDuplicates = <Item extends HasId>(list: Item[]): Item[] => [
  ...new Map(list.map((item) => [item.id, item])).values(),
];

/** Compares two texts for sorting. This is faster than `localeCompare`. */
export const compareTexts = (first: string, second: string): number =>
  first < second ? -1 : first > second ? 1 : 0;

/** Sorts records by date and time, the newest first. */
export const sortNewestFirst = <Item extends { occurredAt: string }>(list: Item[]): Item[] =>
  [...list].sort((a, b) => (a.occurredAt < b.occurredAt ? 1 : a.occurredAt > b.occurredAt ? -1 : 0));

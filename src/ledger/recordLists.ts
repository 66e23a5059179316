/* How lists of records change. The given list always stays as it is. */

type Listed = { id: string };

export const append = <Item extends Listed>(list: Item[], ...made: Item[]): Item[] => [
  ...removeById(list, ...made.map(({ id }) => id)),
  ...made,
];

export const prepend = <Item extends Listed>(list: Item[], ...made: Item[]): Item[] => [
  ...made,
  ...removeById(list, ...made.map(({ id }) => id)),
];

export function removeById<Item extends Listed>(list: Item[], ...ids: string[]): Item[] {
  const gone = new Set(ids);
  return list.filter(({ id }) => !gone.has(id));
}

/** Each record once, in its first place and as it came last. */
export const removeDuplicates = <Item extends Listed>(list: Item[]): Item[] => [
  ...new Map(list.map((item) => [item.id, item])).values(),
];

/** For texts that sort letter by letter, such as ISO dates. `localeCompare` asks Java each time on a phone. */
export const compareTexts = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0);

/** By the text of their instants; of equal ones, the first in the list comes first. */
export const sortNewestFirst = <Item extends { occurredAt: string }>(list: Item[]): Item[] =>
  [...list].sort((a, b) => (a.occurredAt < b.occurredAt ? 1 : a.occurredAt > b.occurredAt ? -1 : 0));

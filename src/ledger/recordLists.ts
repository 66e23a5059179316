/* How lists of records change. The given list always stays as it is. */

type Listed = { id: string };

export const atTheEnd = <Item extends Listed>(list: Item[], made: Item): Item[] => [
  ...without(list, made.id),
  made,
];

export const atTheStart = <Item extends Listed>(list: Item[], made: Item): Item[] => [
  made,
  ...without(list, made.id),
];

export const without = <Item extends Listed>(list: Item[], id: string): Item[] =>
  list.filter((item) => item.id !== id);

/** The list with a changed record in its old place, unless a newer one stands there. */
export const replaced = <Item extends Listed & { version: number }>(list: Item[], changed: Item): Item[] =>
  list.map((item) => (item.id === changed.id && item.version <= changed.version ? changed : item));

/** The list with an edit that the server has not seen yet: the record keeps its version. */
export const edited = <Item extends Listed>(
  list: Item[],
  id: string,
  { expectedVersion: _, ...fields }: { expectedVersion: number },
): Item[] => list.map((item) => (item.id === id ? { ...item, ...fields } : item));

/** Each record once, in its first place and as it came last. */
export const withoutRepeats = <Item extends Listed>(list: Item[]): Item[] => [
  ...new Map(list.map((item) => [item.id, item])).values(),
];

import { groupBy } from './groupBy';
import { memoizeByObject } from './memoizeByObject';

/**
 * Groups a list that changes now and then. What a new list shares with the one before it, at its beginning and its end, is
 * not looked at again, and a group in which nothing changed stays the very same.
 */
export function incrementalGroupBy<Item>(
  keyOf: (item: Item) => string,
): (items: Item[]) => Map<string, Item[]> {
  let last = { items: [] as Item[], groups: new Map<string, Item[]>() };
  return memoizeByObject((items) => {
    last = { items, groups: regrouped(last, items, keyOf) };
    return last.groups;
  });
}

function regrouped<Item>(
  { items: before, groups }: { items: Item[]; groups: Map<string, Item[]> },
  after: Item[],
  keyOf: (item: Item) => string,
): Map<string, Item[]> {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < shorter - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end += 1;

  const gone = groupBy(before.slice(start, before.length - end), keyOf);
  const come = groupBy(after.slice(start, after.length - end), keyOf);
  const next = new Map(groups);
  for (const key of new Set([...gone.keys(), ...come.keys()])) {
    const group = groups.get(key) ?? [];
    const place = countIn(group, before, start);
    const behind = place + (gone.get(key)?.length ?? 0);
    const changed = [...group.slice(0, place), ...(come.get(key) ?? []), ...group.slice(behind)];
    if (changed.length > 0) next.set(key, changed);
    else next.delete(key);
  }
  return next;
}

/** How many of the group stand before that place in their list. */
function countIn<Item>(group: Item[], items: Item[], place: number): number {
  let count = 0;
  for (let index = 0; index < place; index += 1) if (items[index] === group[count]) count += 1;
  return count;
}

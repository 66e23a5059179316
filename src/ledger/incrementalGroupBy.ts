import { groupBy } from './groupBy';
import { memoizeByObject } from './memoizeByObject';

/** Returns a function that groups a list by key. When the list changes, only the changed part is processed again. */
export function incrementalGroupBy<Item>(
  getKey: (item: Item) => string,
): (items: Item[]) => Map<string, Item[]> {
  let previous = { items: [] as Item[], groups: new Map<string, Item[]>() };
  return memoizeByObject((items) => {
    previous = { items, groups: updateGroups(previous, items, getKey) };
    return previous.groups;
  });
}

function updateGroups<Item>(
  { items: oldItems, groups }: { items: Item[]; groups: Map<string, Item[]> },
  newItems: Item[],
  getKey: (item: Item) => string,
): Map<string, Item[]> {
  const shorterLength = Math.min(oldItems.length, newItems.length);
  let sameStartLength = 0;
  while (sameStartLength < shorterLength && oldItems[sameStartLength] === newItems[sameStartLength])
    sameStartLength += 1;
  let sameEndLength = 0;
  while (
    sameEndLength < shorterLength - sameStartLength &&
    oldItems[oldItems.length - 1 - sameEndLength] === newItems[newItems.length - 1 - sameEndLength]
  )
    sameEndLength += 1;

  const removedByKey = groupBy(oldItems.slice(sameStartLength, oldItems.length - sameEndLength), getKey);
  const addedByKey = groupBy(newItems.slice(sameStartLength, newItems.length - sameEndLength), getKey);
  const result = new Map(groups);
  for (const key of new Set([...removedByKey.keys(), ...addedByKey.keys()])) {
    const group = groups.get(key) ?? [];
    const groupStart = countItemsBefore(group, oldItems, sameStartLength);
    const groupEnd = groupStart + (removedByKey.get(key)?.length ?? 0);
    const newGroup = [
      ...group.slice(0, groupStart),
      ...(addedByKey.get(key) ?? []),
      ...group.slice(groupEnd),
    ];
    if (newGroup.length > 0) result.set(key, newGroup);
    else result.delete(key);
  }
  return result;
}

/** Counts the items of a group that are before `position` in the whole list. */
function countItemsBefore<Item>(group: Item[], items: Item[], position: number): number {
  let count = 0;
  for (let index = 0; index < position; index += 1) if (items[index] === group[count]) count += 1;
  return count;
}

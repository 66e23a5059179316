import { groupBy } from './groupBy';
import { memoizeByObject } from './memoizeByObject';

/** Returns a function that groups a list by key. If the list changes, only the new part is grouped again. */
export function createIncrementalGroupBy<Item>(
  getKey: (item: Item) => string,
): (items: Item[]) => Map<string, Item[]> {
  let previousResult = { items: [] as Item[], groups: new Map<string, Item[]>() };
  return memoizeByObject((items) => {
    previousResult = { items, groups: updateGroups(previousResult, items, getKey) };
    return previousResult.groups;
  });
}

function updateGroups<Item>(
  { items: oldItems, groups }: { items: Item[]; groups: Map<string, Item[]> },
  newItems: Item[],
  getKey: (item: Item) => string,
): Map<string, Item[]> {
  const shorterLength = Math.min(oldItems.length, newItems.length);
  let commonStartLength = 0;
  while (commonStartLength < shorterLength && oldItems[commonStartLength] === newItems[commonStartLength])
    commonStartLength += 1;
  let commonEndLength = 0;
  while (
    commonEndLength < shorterLength - commonStartLength &&
    oldItems[oldItems.length - 1 - commonEndLength] === newItems[newItems.length - 1 - commonEndLength]
  )
    commonEndLength += 1;

  const removedItemsByKey = groupBy(
    oldItems.slice(commonStartLength, oldItems.length - commonEndLength),
    getKey,
  );
  const addedItemsByKey = groupBy(
    newItems.slice(commonStartLength, newItems.length - commonEndLength),
    getKey,
  );
  const result = new Map(groups);
  for (const key of new Set([...removedItemsByKey.keys(), ...addedItemsByKey.keys()])) {
    const group = groups.get(key) ?? [];
    const groupStart = countItemsBefore(group, oldItems, commonStartLength);
    const groupEnd = groupStart + (removedItemsByKey.get(key)?.length ?? 0);
    const newGroup = [
      ...group.slice(0, groupStart),
      ...(addedItemsByKey.get(key) ?? []),
      ...group.slice(groupEnd),
    ];
    if (newGroup.length > 0) result.set(key, newGroup);
    else result.delete(key);
  }
  return result;
}

/** Counts how many items of the group come before `position` in the whole list. */
function countItemsBefore<Item>(group: Item[], items: Item[], position: number): number {
  let count = 0;
  for (let index = 0; index < position; index += 1) if (items[index] === group[count]) count += 1;
  return count;
}

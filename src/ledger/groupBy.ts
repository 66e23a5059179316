/** Groups the items by key. The order within each group stays the same. */
export function groupBy<Item>(items: Item[], getKey: (item: Item) => string): Map<string, Item[]> {
  const itemsByKey = new Map<string, Item[]>();
  for (const item of items) {
    const key = getKey(item);
    const itemsWithKey = itemsByKey.get(key);
    if (itemsWithKey) itemsWithKey.push(item);
    else itemsByKey.set(key, [item]);
  }
  return itemsByKey;
}

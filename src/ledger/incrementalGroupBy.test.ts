import { createSeededRandom, pickRandomInteger, pickRandomItem } from '@/testing/random';
import { groupBy } from './groupBy';
import { createIncrementalGroupBy } from './incrementalGroupBy';

const getKey = ({ key }: { key: string }) => key;

test('updates the groups after a list has changed', () => {
  const random = createSeededRandom(7);
  const groupItems = createIncrementalGroupBy(getKey);
  const anItem = () => ({ key: pickRandomItem(random, ['a', 'b', 'c', 'd']) });
  let items: { key: string }[] = [];
  for (let step = 0; step < 500; step += 1) {
    const position = pickRandomInteger(random, 0, items.length);
    const removedCount = pickRandomInteger(random, 0, 2);
    items = items.toSpliced(
      position,
      removedCount,
      ...Array.from({ length: pickRandomInteger(random, 0, 2) }, anItem),
    );
    const sorted = (groups: Map<string, unknown>) => [...groups].sort(([a], [b]) => a.localeCompare(b));
    expect(sorted(groupItems(items))).toEqual(sorted(groupBy(items, getKey)));
  }
});

test('returns the same array if a group has not changed', () => {
  const groupItems = createIncrementalGroupBy(getKey);
  const items = ['a', 'b', 'a', 'c'].map((key) => ({ key }));
  const before = groupItems(items);
  const after = groupItems([{ key: 'b' }, ...items]);
  expect(after.get('a')).toBe(before.get('a'));
  expect(after.get('b')).toHaveLength(2);
});

import { between, pick, seededRandom } from '@/testing/random';
import { groupBy } from './groupBy';
import { incrementalGroupBy } from './incrementalGroupBy';

const keyOf = ({ key }: { key: string }) => key;

test('the groups of a list that changes are those of the list as it is', () => {
  const random = seededRandom(7);
  const groupsOf = incrementalGroupBy(keyOf);
  const anItem = () => ({ key: pick(random, ['a', 'b', 'c', 'd']) });
  let items: { key: string }[] = [];
  for (let step = 0; step < 500; step += 1) {
    const place = between(random, 0, items.length);
    const gone = between(random, 0, 2);
    items = items.toSpliced(place, gone, ...Array.from({ length: between(random, 0, 2) }, anItem));
    const sorted = (groups: Map<string, unknown>) => [...groups].sort(([a], [b]) => a.localeCompare(b));
    expect(sorted(groupsOf(items))).toEqual(sorted(groupBy(items, keyOf)));
  }
});

test('a group in which nothing changed stays the same object', () => {
  const groupsOf = incrementalGroupBy(keyOf);
  const items = ['a', 'b', 'a', 'c'].map((key) => ({ key }));
  const before = groupsOf(items);
  const after = groupsOf([{ key: 'b' }, ...items]);
  expect(after.get('a')).toBe(before.get('a'));
  expect(after.get('b')).toHaveLength(2);
});

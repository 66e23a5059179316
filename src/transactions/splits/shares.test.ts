import { aSplit, aTransaction } from '@/testing/records';
import { partsOf, startingShares, totalOf } from './shares';

const bill = aTransaction({ amount: 100_000, categoryId: 'food' });
const food = aSplit({ categoryId: 'food', amount: 60_000 });
const gone = aSplit({ categoryId: 'gone', amount: 40_000 });

test('the form starts from the stored parts, else from the whole on its own category', () => {
  expect(startingShares(bill, [food, gone])).toEqual({ food: '60000', gone: '40000' });
  expect(startingShares(bill, [])).toEqual({ food: '100000' });
  expect(startingShares({ ...bill, categoryId: null }, [])).toEqual({});
});

const rows = [{ id: 'food' }, { id: 'shopping' }];
const part = (categoryId: string, amount: number) => ({ categoryId, amount });
test.each([
  [{ shopping: '40000', food: '60000' }, 100_000, [part('food', 60_000), part('shopping', 40_000)]],
  // A category that has no row counts nowhere.
  [{ food: '60000', gone: '40000' }, 60_000, [part('food', 60_000)]],
  [{ food: '60000', shopping: ' ' }, 60_000, [part('food', 60_000)]],
  [{}, 0, []],
  [{ food: '100000', shopping: '0' }, 100_000, null],
  [{ food: '100000', shopping: '-5' }, 100_000, null],
  [{ food: '12a' }, 0, null],
])('%j adds up to %s and is saved as %j', (shares, total, parts) => {
  expect(totalOf(rows, shares)).toBe(total);
  expect(partsOf(rows, shares)).toEqual(parts);
});

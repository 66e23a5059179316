import type { Transaction } from '@/src/ledger/records';
import { aSplit, aTransaction } from '@/testing/records';
import { categorySpending } from './categorySpending';
import { categoryBars, inMillions, monthInsights } from './monthInsights';

const spent = (categoryId: string | null, amount: number, fields: Partial<Transaction> = {}) =>
  aTransaction({ categoryId, amount, occurredAt: '2026-03-10T05:00:00.000Z', ...fields });
const lastMonth = { occurredAt: '2026-02-01T05:00:00.000Z' };

test('categories cost what is left after splits and refunds, largest first', () => {
  const dinner = spent('food', 100_000, lastMonth);
  const shopping = spent('home', 300_000);
  const records = [
    dinner,
    shopping,
    spent('bus', 50_000),
    spent('fun', 90_000),
    spent(null, 50_000),
    spent('bus', 7, { deletedAt: '2026-03-11T00:00:00.000Z' }),
    spent(null, 30_000, { kind: 'refund', refundOfTransactionId: shopping.id }),
    // Paid back more than was spent on food this month.
    spent(null, 20_000, { kind: 'refund', refundOfTransactionId: dinner.id }),
  ];
  const splits = [
    aSplit({ transactionId: shopping.id, categoryId: 'gift', amount: 100_000 }),
    aSplit({ transactionId: shopping.id, categoryId: 'home', amount: 200_000 }),
  ];
  expect(categorySpending(records, '2026-03', splits)).toEqual([
    { id: 'home', amount: 180_000 },
    { id: 'fun', amount: 90_000 },
    { id: 'gift', amount: 90_000 },
    { id: 'bus', amount: 50_000 },
    { id: 'uncategorized', amount: 50_000 },
  ]);
});

test('totals and weeks go by the phone’s calendar, and no total is negative', () => {
  const at = (day: number, hour = 3) => ({ occurredAt: new Date(2026, 2, day, hour).toISOString() });
  const insights = monthInsights(
    [
      spent('food', 1, at(1, 0)),
      spent('food', 20, at(7, 23)),
      spent('food', 300, at(8)),
      spent('food', 4_000, at(31, 23)),
      spent('food', 50_000, at(32)),
      spent('food', 600_000, { ...at(15), deletedAt: '2026-03-16T00:00:00.000Z' }),
      spent(null, 9_000, { ...at(15), kind: 'refund' }),
      spent(null, 800, { ...at(15), kind: 'income' }),
      spent(null, 800, { ...at(15), kind: 'transfer' }),
    ],
    '2026-03',
    [],
    true,
  );
  expect(insights).toMatchObject({ spent: 0, received: 800, weeks: [21, 300, 0, 4_000], hasData: true });
  expect(categoryBars(insights).map(({ share }) => share)).toEqual([0]);
});

test.each([
  ['the larger amount wins a tie', [140, 60], [100, 100], { id: 'a', percent: 40 }],
  ['a fall counts like a rise', [110, 50], [100, 100], { id: 'b', percent: -50 }],
  ['halves are rounded up', [203, 0], [200, 0], { id: 'a', percent: 2 }],
  ['what is new this month has not changed', [500, 0], [0, 70], null],
])('%s', (_, [a = 0, b = 0], [before = 0, beforeB = 0], change) => {
  const records = [
    spent('a', a),
    spent('b', b),
    spent('a', before, lastMonth),
    spent('b', beforeB, lastMonth),
  ];
  const wanted = records.filter(({ amount }) => amount > 0);
  expect(monthInsights(wanted, '2026-03', [], true).change).toEqual(change);
});

test('a month that is not over has not fallen yet, but may have risen', () => {
  const records = [spent('a', 10), spent('b', 120), spent('a', 100, lastMonth), spent('b', 100, lastMonth)];
  expect(monthInsights(records, '2026-03', [], false).change).toEqual({ id: 'b', percent: 20 });
  expect(monthInsights(records.slice(0, 3), '2026-03', [], false).change).toBeNull();
});

test('nothing is compared with a month that was recorded from its middle', () => {
  const records = [spent('a', 300), spent('a', 100, { occurredAt: '2026-02-02T05:00:00.000Z' })];
  expect(monthInsights(records, '2026-03', [], true).change).toBeNull();
});

test('six categories are four bars and the rest', () => {
  const records = ['a', 'b', 'c', 'd', 'e', 'f'].map((id, index) => spent(id, 600 - 100 * index));
  const bars = categoryBars(monthInsights(records, '2026-03', [], true));
  expect(bars.map(({ id, amount, share }) => [id, amount, share])).toEqual([
    ['a', 600, 29],
    ['b', 500, 24],
    ['c', 400, 19],
    ['d', 300, 14],
    [null, 300, 14],
  ]);
});

test.each([
  [2_000_000, '2'],
  [1_500_000, '1,5'],
  [1_450_000, '1,5'],
])('%i dong are %s million', (amount, text) => expect(inMillions(amount)).toBe(text));

import type { Transaction } from '@/src/ledger/records';
import { aSplit, aTransaction } from '@/testing/records';
import { categorySpending } from './categorySpending';
import { calculateMonthInsights, createCategoryBars, formatMillions } from './monthInsights';

const anExpense = (categoryId: string | null, amount: number, fields: Partial<Transaction> = {}) =>
  aTransaction({ categoryId, amount, occurredAt: '2026-03-10T05:00:00.000Z', ...fields });
const lastMonth = { occurredAt: '2026-02-01T05:00:00.000Z' };

test('calculates the expenses of each category', () => {
  const dinner = anExpense('food', 100_000, lastMonth);
  const shopping = anExpense('home', 300_000);
  const records = [
    dinner,
    shopping,
    anExpense('bus', 50_000),
    anExpense('fun', 90_000),
    anExpense(null, 50_000),
    anExpense('bus', 7, { deletedAt: '2026-03-11T00:00:00.000Z' }),
    anExpense(null, 30_000, { kind: 'refund', refundOfTransactionId: shopping.id }),
    // This refund is larger than the month's expenses for food.
    anExpense(null, 20_000, { kind: 'refund', refundOfTransactionId: dinner.id }),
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

test("calculates the month's expenses in the device's time zone", () => {
  const at = (day: number, hour = 3) => ({ occurredAt: new Date(2026, 2, day, hour).toISOString() });
  const insights = calculateMonthInsights(
    [
      anExpense('food', 1, at(1, 0)),
      anExpense('food', 20, at(7, 23)),
      anExpense('food', 300, at(8)),
      anExpense('food', 4_000, at(31, 23)),
      anExpense('food', 50_000, at(32)),
      anExpense('food', 600_000, { ...at(15), deletedAt: '2026-03-16T00:00:00.000Z' }),
      anExpense(null, 9_000, { ...at(15), kind: 'refund' }),
      anExpense(null, 800, { ...at(15), kind: 'income' }),
      anExpense(null, 800, { ...at(15), kind: 'transfer' }),
    ],
    '2026-03',
    [],
  );
  expect(insights).toMatchObject({
    totalExpenses: 0,
    totalIncome: 800,
    weeklyExpenses: [21, 300, 0, 4_000],
    hasData: true,
  });
  expect(createCategoryBars(insights).map(({ percent }) => percent)).toEqual([100]);
});

test('shows the four largest categories and combines all others', () => {
  const records = ['a', 'b', 'c', 'd', 'e', 'f'].map((id, index) => anExpense(id, 600 - 100 * index));
  const bars = createCategoryBars(calculateMonthInsights(records, '2026-03', []));
  expect(bars.map(({ id, amount, percent }) => [id, amount, percent])).toEqual([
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
])('shows the amount %i as "%s" million', (amount, text) => expect(formatMillions(amount)).toBe(text));

import { MAX_MONEY } from '@/src/ledger/money';
import type { Transaction } from '@/src/ledger/records';
import { anAccount, aTransaction } from '@/testing/records';
import { buildWeeklyRhythm, compareWithPreviousWeek, getWeekTotal } from './weeklyRhythm';

const accounts = [
  anAccount({ id: 'cash' }),
  anAccount({ id: 'old', archived: true }),
  anAccount({ id: 'gone', deletedAt: '2026-01-01T00:00:00.000Z' }),
  anAccount({ id: 'dollars', currencyCode: 'USD' }),
];
/** Creates an expense at noon in Vietnam. */
const anExpense = (day: string, amount: number, fields: Partial<Transaction> = {}) =>
  aTransaction({ accountId: 'cash', amount, occurredAt: `${day}T05:00:00.000Z`, ...fields });
/** Calculates the expenses of a week. By default, today is Wednesday, March 11, 2026. */
const week = (transactions: Transaction[], now = '2026-03-11T13:00:00.000Z') =>
  buildWeeklyRhythm({
    accounts,
    transactions,
    currency: 'VND',
    timeZone: 'Asia/Ho_Chi_Minh',
    now: new Date(now),
  });

test('the comparison of two weeks ignores days in the future', () => {
  const rhythm = week([
    anExpense('2026-03-09', 100_000),
    anExpense('2026-03-02', 150_000),
    anExpense('2026-03-10', 80_000),
    anExpense('2026-03-03', 80_000, { kind: 'refund' }),
    anExpense('2026-03-11', 30_000),
    anExpense('2026-03-04', 900_000),
  ]);
  expect(rhythm.today).toBe('2026-03-11');
  expect(rhythm.days.map(({ expense }) => expense)).toEqual([
    100_000,
    80_000,
    30_000,
    null,
    null,
    null,
    null,
  ]);
  expect(rhythm.days.map(({ previousExpense }) => previousExpense)).toEqual([
    150_000,
    0,
    ...Array(5).fill(null),
  ]);
  expect(getWeekTotal(rhythm)).toBe(210_000);
  expect(compareWithPreviousWeek(rhythm)).toBe(30_000);
});

test('the comparison of two weeks ignores days before the first transaction', () => {
  const rhythm = week([anExpense('2026-03-03', 1), anExpense('2026-03-09', 50), anExpense('2026-03-10', 7)]);
  expect(compareWithPreviousWeek(rhythm)).toBe(6);
});

test.each([
  ['not if the only earlier record is an old receipt', [anExpense('2026-01-10', 1)], null],
  ['not after a gap of 22 days in the records', [anExpense('2026-02-15', 1)], null],
  ['even after a gap of 14 days in the records', [anExpense('2026-02-23', 1)], 57],
  [
    "without corrections of a wallet's balance",
    [
      anExpense('2026-03-02', 1),
      anExpense('2026-03-03', 4_000, { title: 'Điều chỉnh đối soát' }),
      anExpense('2026-03-09', 300, { title: 'Điều chỉnh đối soát' }),
    ],
    56,
  ],
])('compares the expenses of two weeks: %s', (_, earlierTransactions, difference) => {
  expect(
    compareWithPreviousWeek(
      week([...earlierTransactions, anExpense('2026-03-09', 50), anExpense('2026-03-10', 7)]),
    ),
  ).toBe(difference);
});

test("calculates each day's expenses in the correct time zone", () => {
  const rhythm = week([
    // This is Sunday evening in UTC, but already Monday in Vietnam.
    anExpense('', 1, { occurredAt: '2026-03-08T17:00:00.000Z' }),
    anExpense('', 10, { occurredAt: '2026-03-08T16:59:59.999Z' }),
    // This is the first moment of the previous week.
    anExpense('', 100, { occurredAt: '2026-03-01T17:00:00.000Z' }),
    anExpense('', 1000, { occurredAt: '2026-03-11T13:00:00.001Z' }),
    anExpense('2026-03-09', 5, { kind: 'refund' }),
    anExpense('2026-03-09', 7, { accountId: 'dollars' }),
    anExpense('2026-03-09', 20, { accountId: 'old' }),
    anExpense('2026-03-09', 40, { kind: 'income' }),
    anExpense('2026-03-09', 40, { deletedAt: '2026-03-10T00:00:00.000Z' }),
  ]);
  const monday = { day: '2026-03-09', expense: 21, refunds: 5, count: 3, previousExpense: 100 };
  expect(rhythm.days[0]).toEqual(monday);
  expect(getWeekTotal(rhythm)).toBe(21);
  expect(rhythm.recordCount).toBe(3);
});

test.each([
  ['2026-03-14T17:00:00.000Z', '2026-03-09', 7],
  ['2026-03-08T17:00:00.000Z', '2026-03-09', 1],
])('at the time %s, the current week starts on %s', (now, monday, selectableDays) => {
  const rhythm = week([], now);
  expect(rhythm.days[0]?.day).toBe(monday);
  expect(rhythm.days.filter(({ expense }) => expense !== null)).toHaveLength(selectableDays);
  expect(compareWithPreviousWeek(rhythm)).toBeNull();
});

test.each([
  [
    'a duplicate id in old transactions',
    [anExpense('2026-02-01', 1, { id: 'a' }), anExpense('2026-02-02', 1, { id: 'a' })],
  ],
  ["an amount that isn't a whole number", [anExpense('2025-01-01', 1.5)]],
  ['an invalid date', [anExpense('', 1, { occurredAt: 'yesterday' })]],
])('rejects damaged transactions: %s', (_, transactions) => {
  expect(() => week(transactions)).toThrow('Invalid weekly record');
});

test("doesn't calculate the week's expenses if a wallet is missing", () => {
  expect(() => week([anExpense('2026-03-09', 1, { accountId: 'gone' })])).toThrow(
    'wallet scope is unavailable',
  );
  expect(week([anExpense('2026-02-09', 1, { accountId: 'gone' })]).recordCount).toBe(0);
  expect(() => week([anExpense('2026-03-09', MAX_MONEY), anExpense('2026-03-09', 1)])).toThrow(
    'total overflow',
  );
  expect(() => week([], 'never')).toThrow('Invalid weekly scope');
});

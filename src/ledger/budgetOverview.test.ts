import { aBudget, aSplit, aTransaction } from '@/testing/records';
import { budgetOverview } from './budgetOverview';
import { MAX_MONEY } from './money';
import type { Transaction, TransactionSplit } from './records';

const foodBudget = aBudget({ categoryId: 'food', defaultLimit: 200_000 });
const expense = (fields: Partial<Transaction> = {}) => aTransaction({ categoryId: 'food', ...fields });
const refund = (expenseId: string, fields: Partial<Transaction> = {}) =>
  aTransaction({ kind: 'refund', refundOfTransactionId: expenseId, categoryId: 'food', ...fields });
const inFebruary = { occurredAt: '2026-02-10T05:00:00.000Z' };
const deletedAt = '2026-03-03T00:00:00.000Z';

const aCategorySplit = (amount: number, categoryId = 'food', fields: Partial<TransactionSplit> = {}) =>
  aSplit({ transactionId: 'e', categoryId, amount, ...fields });

interface Case {
  records: string;
  spent: number;
  transactions: Transaction[];
  splits?: TransactionSplit[];
}

const cases: Case[] = [
  {
    records: 'expenses of other categories and months',
    spent: 50_000,
    transactions: [expense(), expense({ categoryId: 'fun' }), expense(inFebruary), expense({ deletedAt })],
  },
  {
    records: 'income and transfers',
    spent: 0,
    transactions: [expense({ kind: 'income' }), expense({ kind: 'transfer' })],
  },
  {
    records: 'a split expense and its refund',
    spent: 30_000,
    transactions: [expense({ id: 'e', amount: 100_000 }), refund('e', { amount: 50_000 })],
    splits: [aCategorySplit(60_000), aCategorySplit(40_000, 'fun')],
  },
  {
    records: 'a deleted split',
    spent: 50_000,
    transactions: [expense({ id: 'e' })],
    splits: [aCategorySplit(1, 'fun', { deletedAt })],
  },
  {
    records: 'a refund that was received in a later month',
    spent: -20_000,
    transactions: [expense({ id: 'e', ...inFebruary }), refund('e', { amount: 20_000 })],
  },
  { records: 'the refund of an unknown expense', spent: 0, transactions: [refund('gone')] },
  {
    records: 'a split refund',
    spent: -5,
    transactions: [refund('gone', { id: 'r' })],
    splits: [aCategorySplit(5, 'food', { transactionId: 'r' })],
  },
  {
    records: 'a refund whose part is rounded down',
    spent: 1,
    transactions: [expense({ id: 'e', amount: 3 }), refund('e', { amount: 1 })],
    splits: [aCategorySplit(1)],
  },
  {
    records: 'a refund whose part is rounded up',
    spent: 0,
    transactions: [expense({ id: 'e', amount: 2 }), refund('e', { amount: 1 })],
    splits: [aCategorySplit(1)],
  },
  {
    records: 'the largest possible amounts',
    spent: 1,
    transactions: [expense({ id: 'e', amount: MAX_MONEY }), refund('e', { amount: MAX_MONEY - 1 })],
  },
];

test.each(cases)('calculates how much of a budget is spent: $records', ({ spent, transactions, splits }) => {
  expect(budgetOverview(foodBudget, '2026-03', transactions, null, splits).spent).toBe(spent);
});

test('calculates how much money is left in a budget', () => {
  const spending = (amount: number) => [expense({ amount })];
  expect(budgetOverview({ ...foodBudget, defaultLimit: 200 }, '2026-03', spending(1))).toEqual({
    limit: 200,
    spent: 1,
    remaining: 199,
    percent: 1,
  });
  expect(budgetOverview(foodBudget, '2026-03', spending(1), 0)).toEqual({
    limit: 0,
    spent: 1,
    remaining: -1,
    percent: 0,
  });
  const refunded = budgetOverview({ ...foodBudget, defaultLimit: 1_000 }, '2026-03', [
    expense({ id: 'e', ...inFebruary }),
    refund('e', { amount: 1 }),
  ]);
  expect(refunded).toEqual({ limit: 1_000, spent: -1, remaining: 1_001, percent: 0 });
});

test('calculates the total of expenses without a category', () => {
  const transactions = [expense({ categoryId: null, amount: 7 }), expense()];
  expect(budgetOverview({ categoryId: null, defaultLimit: 0 }, '2026-03', transactions).spent).toBe(7);
});

test('rejects a refund of an expense with the amount 0', () => {
  const transactions = [expense({ id: 'e', amount: 0 }), refund('e')];
  expect(() => budgetOverview(foodBudget, '2026-03', transactions)).toThrow('Invalid refund allocation');
});

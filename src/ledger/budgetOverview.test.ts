import { aBudget, aSplit, aTransaction } from '@/testing/records';
import { budgetOverview } from './budgetOverview';
import { MAX_MONEY } from './money';
import type { Transaction, TransactionSplit } from './records';

const pocket = aBudget({ categoryId: 'food', defaultLimit: 200_000 });
const expense = (fields: Partial<Transaction> = {}) => aTransaction({ categoryId: 'food', ...fields });
const refund = (of: string, fields: Partial<Transaction> = {}) =>
  aTransaction({ kind: 'refund', refundOfTransactionId: of, categoryId: 'food', ...fields });
const inFebruary = { occurredAt: '2026-02-10T05:00:00.000Z' };
const deletedAt = '2026-03-03T00:00:00.000Z';

const share = (amount: number, categoryId = 'food', fields: Partial<TransactionSplit> = {}) =>
  aSplit({ transactionId: 'e', categoryId, amount, ...fields });

interface Case {
  name: string;
  spent: number;
  transactions: Transaction[];
  splits?: TransactionSplit[];
}

const cases: Case[] = [
  {
    name: 'expenses of the category and the month',
    spent: 50_000,
    transactions: [expense(), expense({ categoryId: 'fun' }), expense(inFebruary), expense({ deletedAt })],
  },
  {
    name: 'no income, no transfers',
    spent: 0,
    transactions: [expense({ kind: 'income' }), expense({ kind: 'transfer' })],
  },
  {
    name: 'a split expense by its splits, and its refund by their share',
    spent: 30_000,
    transactions: [expense({ id: 'e', amount: 100_000 }), refund('e', { amount: 50_000 })],
    splits: [share(60_000), share(40_000, 'fun')],
  },
  {
    name: 'no deleted splits',
    spent: 50_000,
    transactions: [expense({ id: 'e' })],
    splits: [share(1, 'fun', { deletedAt })],
  },
  {
    name: 'a refund in its own month',
    spent: -20_000,
    transactions: [expense({ id: 'e', ...inFebruary }), refund('e', { amount: 20_000 })],
  },
  { name: 'no refund of something unknown', spent: 0, transactions: [refund('gone')] },
  {
    name: 'a split refund by its own splits',
    spent: -5,
    transactions: [refund('gone', { id: 'r' })],
    splits: [share(5, 'food', { transactionId: 'r' })],
  },
  {
    name: 'a third as nothing',
    spent: 1,
    transactions: [expense({ id: 'e', amount: 3 }), refund('e', { amount: 1 })],
    splits: [share(1)],
  },
  {
    name: 'a half as one',
    spent: 0,
    transactions: [expense({ id: 'e', amount: 2 }), refund('e', { amount: 1 })],
    splits: [share(1)],
  },
  {
    name: 'the largest amounts exactly',
    spent: 1,
    transactions: [expense({ id: 'e', amount: MAX_MONEY }), refund('e', { amount: MAX_MONEY - 1 })],
  },
];

test.each(cases)('counts $name', ({ spent, transactions, splits }) => {
  expect(budgetOverview(pocket, '2026-03', transactions, null, splits).spent).toBe(spent);
});

test('limit, rest and percent', () => {
  const spending = (amount: number) => [expense({ amount })];
  expect(budgetOverview({ ...pocket, defaultLimit: 200 }, '2026-03', spending(1))).toEqual({
    limit: 200,
    spent: 1,
    remaining: 199,
    percent: 1,
  });
  expect(budgetOverview(pocket, '2026-03', spending(1), 0)).toEqual({
    limit: 0,
    spent: 1,
    remaining: -1,
    percent: 0,
  });
  const refunded = budgetOverview({ ...pocket, defaultLimit: 1_000 }, '2026-03', [
    expense({ id: 'e', ...inFebruary }),
    refund('e', { amount: 1 }),
  ]);
  expect(refunded).toEqual({ limit: 1_000, spent: -1, remaining: 1_001, percent: 0 });
});

test('no category asks for uncategorised spending', () => {
  const transactions = [expense({ categoryId: null, amount: 7 }), expense()];
  expect(budgetOverview({ categoryId: null, defaultLimit: 0 }, '2026-03', transactions).spent).toBe(7);
});

test('a refund of an expense without an amount fails', () => {
  const transactions = [expense({ id: 'e', amount: 0 }), refund('e')];
  expect(() => budgetOverview(pocket, '2026-03', transactions)).toThrow('Invalid refund allocation');
});

import type { Category, Transaction } from '@/src/ledger/records';
import { aCategory, anAccount, aTransaction } from '@/testing/records';
import { rankCategories } from './rankCategories';

const createTransactions = (count: number, fields: Partial<Transaction>) =>
  Array.from({ length: count }, () => aTransaction({ accountId: 'cash', amount: 10, ...fields }));

const wallets = [anAccount({ id: 'cash' }), anAccount({ id: 'trip', currencyCode: 'USD' })];

test('shows the three most used categories first', () => {
  const usageCounts = { rent: 1, food: 5, gifts: 0, coffee: 5, fuel: 2 };
  const categories = Object.keys(usageCounts).map((id) =>
    aCategory({ id, kind: id === 'food' ? 'both' : 'expense' }),
  );
  const transactions = Object.entries(usageCounts).flatMap(([categoryId, count]) =>
    createTransactions(count, { categoryId }),
  );
  const { popularCategories, otherCategories } = rankCategories(
    [...categories, aCategory({ id: 'salary', kind: 'income' }), aCategory({ deletedAt: 'then' })],
    transactions,
    wallets,
    'expense',
  );
  const getIds = (list: { category: Category }[]) => list.map(({ category }) => category.id);
  expect([getIds(popularCategories), getIds(otherCategories)]).toEqual([
    ['food', 'coffee', 'fuel'],
    ['rent', 'gifts'],
  ]);
});

test('adds up only amounts in Vietnamese dong', () => {
  const transactions = [
    ...createTransactions(2, { categoryId: 'food' }),
    ...createTransactions(1, { categoryId: 'food', accountId: 'trip' }),
    ...createTransactions(1, { categoryId: 'food', accountId: 'archived since' }),
    ...createTransactions(1, { categoryId: 'food', deletedAt: '2026-03-02T05:00:00.000Z' }),
    ...createTransactions(1, { categoryId: 'food', kind: 'income' }),
    ...createTransactions(1, { categoryId: 'food', kind: 'refund' }),
    ...createTransactions(1, { categoryId: null }),
  ];
  const both = [aCategory({ id: 'food', kind: 'both' })];
  const getUsage = (kind: 'expense' | 'income') =>
    rankCategories(both, transactions, wallets, kind).popularCategories.map(
      ({ transactionCount, totalInVnd }) => [transactionCount, totalInVnd],
    );
  expect([getUsage('expense'), getUsage('income')]).toEqual([[[4, 30]], [[1, 10]]]);
});

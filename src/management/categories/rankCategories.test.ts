import type { Category, Transaction } from '@/src/ledger/records';
import { aCategory, anAccount, aTransaction } from '@/testing/records';
import { rankCategories } from './rankCategories';

const entries = (count: number, fields: Partial<Transaction>) =>
  Array.from({ length: count }, () => aTransaction({ accountId: 'cash', amount: 10, ...fields }));

const wallets = [anAccount({ id: 'cash' }), anAccount({ id: 'trip', currencyCode: 'USD' })];

test('the three most used stand first, in the order of the list where they tie', () => {
  const uses = { rent: 1, food: 5, gifts: 0, coffee: 5, fuel: 2 };
  const categories = Object.keys(uses).map((id) =>
    aCategory({ id, kind: id === 'food' ? 'both' : 'expense' }),
  );
  const transactions = Object.entries(uses).flatMap(([categoryId, count]) => entries(count, { categoryId }));
  const { popular, other } = rankCategories(
    [...categories, aCategory({ id: 'salary', kind: 'income' }), aCategory({ deletedAt: 'then' })],
    transactions,
    wallets,
    'expense',
  );
  const ids = (list: { category: Category }[]) => list.map(({ category }) => category.id);
  expect([ids(popular), ids(other)]).toEqual([
    ['food', 'coffee', 'fuel'],
    ['rent', 'gifts'],
  ]);
});

test('only live entries of the kind count, and a dinner for dollars adds none to the dong', () => {
  const transactions = [
    ...entries(2, { categoryId: 'food' }),
    ...entries(1, { categoryId: 'food', accountId: 'trip' }),
    ...entries(1, { categoryId: 'food', accountId: 'archived since' }),
    ...entries(1, { categoryId: 'food', deletedAt: '2026-03-02T05:00:00.000Z' }),
    ...entries(1, { categoryId: 'food', kind: 'income' }),
    ...entries(1, { categoryId: 'food', kind: 'refund' }),
    ...entries(1, { categoryId: null }),
  ];
  const both = [aCategory({ id: 'food', kind: 'both' })];
  const used = (kind: 'expense' | 'income') =>
    rankCategories(both, transactions, wallets, kind).popular.map(({ count, amount }) => [count, amount]);
  expect([used('expense'), used('income')]).toEqual([[[4, 30]], [[1, 10]]]);
});

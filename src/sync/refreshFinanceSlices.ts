import type { FinanceTable } from './financeFeed';

type Slice = 'profile' | 'accounts' | 'transactions' | 'budgets' | 'bills' | 'subscriptions';

/** How each container loads its records anew. */
export type FinanceSlices = Record<Slice, () => Promise<void>>;

const slicesOf: Record<FinanceTable, Slice[]> = {
  profiles: ['profile'],
  user_preferences: ['profile'],
  wallets: ['accounts', 'transactions'],
  categories: ['transactions', 'budgets'],
  transactions: ['transactions', 'accounts', 'budgets'],
  transaction_splits: ['transactions', 'budgets'],
  budgets: ['budgets'],
};

/** Loads anew what a change of these tables touches; without tables, or with one that is not known, everything. */
export async function refreshFinanceSlices(refresh: FinanceSlices, tables: string[] = []): Promise<void> {
  const touched = tables.map((table) => slicesOf[table as FinanceTable]);
  const known = touched.length > 0 && touched.every(Boolean);
  const slices = known ? touched.flat() : (Object.keys(refresh) as Slice[]);
  await Promise.all([...new Set(slices)].map((slice) => refresh[slice]()));
}

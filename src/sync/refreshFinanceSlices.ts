import type { FinanceTable } from './financeFeed';
import { NothingToLoad, type RefreshOptions } from './useServerLoad';

type Slice = 'profile' | 'accounts' | 'transactions' | 'budgets' | 'bills' | 'subscriptions';

/** How each container loads its records anew. */
export type FinanceSlices = Record<Slice, (options: RefreshOptions) => Promise<void>>;

const slicesOf: Record<FinanceTable, Slice[]> = {
  profiles: ['profile'],
  user_preferences: ['profile'],
  wallets: ['accounts', 'transactions'],
  categories: ['transactions', 'budgets'],
  transactions: ['transactions', 'accounts', 'budgets'],
  transaction_splits: ['transactions', 'budgets'],
  budgets: ['budgets'],
};

/**
 * Loads anew what a change of these tables touches; without tables, or with one that is not known, everything. Fails when
 * a part of it did, once all have ended. What has nothing to load yet comes by itself later on.
 */
export async function refreshFinanceSlices(refresh: FinanceSlices, tables: string[] = []): Promise<void> {
  const touched = tables.map((table) => slicesOf[table as FinanceTable]);
  const known = touched.length > 0 && touched.every(Boolean);
  const slices = known ? touched.flat() : (Object.keys(refresh) as Slice[]);
  const ends = await Promise.allSettled(
    [...new Set(slices)].map((slice) => refresh[slice]({ throwOnError: true })),
  );
  for (const end of ends) {
    if (end.status === 'rejected' && !(end.reason instanceof NothingToLoad)) throw end.reason;
  }
}

import type { ChangedRow, FinanceTable } from './financeFeed';
import { NothingToLoad, type RefreshOptions } from './useServerLoad';

type Slice = 'profile' | 'accounts' | 'transactions' | 'budgets' | 'bills' | 'subscriptions';

/** How each container loads its records anew. */
export type FinanceSlices = Record<Slice, (options: RefreshOptions) => Promise<void>>;

const slicesOf: Record<FinanceTable, Slice[]> = {
  profiles: ['profile'],
  user_preferences: ['profile'],
  wallets: ['accounts', 'transactions'],
  categories: ['transactions', 'budgets'],
  // Neither wallets nor pockets hold sums of them.
  transactions: ['transactions'],
  transaction_splits: ['transactions'],
  budgets: ['budgets'],
};

/** The transactions that have changed, as long as nothing else touches the list. Splits change with their transaction. */
function changedEntries(rows: ChangedRow[]): string[] | undefined {
  const ids = new Set<string>();
  for (const { table, id } of rows) {
    if (table === 'transactions' && id) ids.add(id);
    else if (table !== 'transaction_splits' && slicesOf[table].includes('transactions')) return;
  }
  return ids.size > 0 ? [...ids] : undefined;
}

/**
 * Loads anew what a change of these rows touches; without rows, or with one of an unknown table, everything. Fails when
 * a part of it did, once all have ended. What has nothing to load yet comes by itself later on.
 */
export async function refreshFinanceSlices(refresh: FinanceSlices, rows: ChangedRow[] = []): Promise<void> {
  const touched = rows.map(({ table }) => slicesOf[table]);
  const known = touched.length > 0 && touched.every(Boolean);
  const slices = known ? touched.flat() : (Object.keys(refresh) as Slice[]);
  const options = { throwOnError: true, entries: known ? changedEntries(rows) : undefined };
  const ends = await Promise.allSettled([...new Set(slices)].map((slice) => refresh[slice](options)));
  for (const end of ends) {
    if (end.status === 'rejected' && !(end.reason instanceof NothingToLoad)) throw end.reason;
  }
}

import { activeCategories } from '@/src/ledger/activeCategories';
import type { Account, Category, CategoryKind, Transaction } from '@/src/ledger/records';
import { foreignCurrencyWalletIds } from '@/src/ledger/vndTransactions';

export interface RankedCategory {
  category: Category;
  /** How many entries it has. */
  count: number;
  /** What those in dong come to. */
  amount: number;
}

const mostUsed = 3;

/** The categories for one kind of entry, the most used ones apart and first. */
export function rankCategories(
  categories: Category[],
  transactions: Transaction[],
  accounts: Account[],
  kind: Exclude<CategoryKind, 'both'>,
): { popular: RankedCategory[]; other: RankedCategory[] } {
  const ranked = new Map<string, RankedCategory>();
  for (const category of activeCategories(categories, kind)) {
    ranked.set(category.id, { category, count: 0, amount: 0 });
  }
  const foreign = foreignCurrencyWalletIds(accounts);
  for (const transaction of transactions) {
    const used = transaction.categoryId && ranked.get(transaction.categoryId);
    if (!used || transaction.kind !== kind || transaction.deletedAt) continue;
    used.count += 1;
    if (!foreign.has(transaction.accountId)) used.amount += transaction.amount;
  }
  const all = [...ranked.values()];
  const popular = all
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count)
    .slice(0, mostUsed);
  return { popular, other: all.filter((category) => !popular.includes(category)) };
}

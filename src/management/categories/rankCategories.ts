import { getActiveCategories } from '@/src/ledger/activeCategories';
import type { Account, Category, CategoryKind, Transaction } from '@/src/ledger/records';
import { getForeignCurrencyWalletIds } from '@/src/ledger/vndTransactions';

export interface RankedCategory {
  category: Category;
  transactionCount: number;
  /** Total amount of the transactions in Vietnamese dong. */
  totalInVnd: number;
}

const maxPopularCategories = 3;

/** Separates the most used categories from all other categories. */
export function rankCategories(
  categories: Category[],
  transactions: Transaction[],
  wallets: Account[],
  kind: Exclude<CategoryKind, 'both'>,
): { popularCategories: RankedCategory[]; otherCategories: RankedCategory[] } {
  const rankedCategoryById = new Map<string, RankedCategory>();
  for (const category of getActiveCategories(categories, kind)) {
    rankedCategoryById.set(category.id, { category, transactionCount: 0, totalInVnd: 0 });
  }
  const foreignWalletIds = getForeignCurrencyWalletIds(wallets);
  for (const transaction of transactions) {
    const rankedCategory = transaction.categoryId && rankedCategoryById.get(transaction.categoryId);
    if (!rankedCategory || transaction.kind !== kind || transaction.deletedAt) continue;
    rankedCategory.transactionCount += 1;
    if (!foreignWalletIds.has(transaction.accountId)) rankedCategory.totalInVnd += transaction.amount;
  }
  const allCategories = [...rankedCategoryById.values()];
  const popularCategories = allCategories
    .filter(({ transactionCount }) => transactionCount > 0)
    .sort((a, b) => b.transactionCount - a.transactionCount)
    .slice(0, maxPopularCategories);
  return {
    popularCategories,
    otherCategories: allCategories.filter((category) => !popularCategories.includes(category)),
  };
}

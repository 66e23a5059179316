import { budgetOverview } from '@/src/ledger/budgetOverview';
import { memoizeByObject } from '@/src/ledger/memoizeByObject';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';

export interface CategoryAmount {
  /** The id of a category, or "uncategorized". */
  id: string;
  amount: number;
}

export const uncategorizedId = 'uncategorized';

/** Returns the month's expenses for each category, largest first. */
export function categorySpending(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
): CategoryAmount[] {
  const categoryIds = new Set([
    ...getCategoryIds(transactions),
    ...splits.map(({ categoryId }) => categoryId),
  ]);
  return [...categoryIds]
    .map((id) => {
      const categoryBudget = { categoryId: id === uncategorizedId ? null : id, defaultLimit: 0 };
      return { id, amount: budgetOverview(categoryBudget, month, transactions, null, splits).spent };
    })
    .filter(({ amount }) => amount > 0)
    .sort((one, other) => other.amount - one.amount);
}

/** Returns the month's expenses for each category, or an empty list if they can't be calculated. */
export function getCategorySpendingOrEmpty(
  ...records: Parameters<typeof categorySpending>
): CategoryAmount[] {
  try {
    return categorySpending(...records);
  } catch {
    return [];
  }
}

const getCategoryIds = memoizeByObject((transactions: Transaction[]) => {
  const activeTransactions = transactions.filter(({ deletedAt }) => !deletedAt);
  return new Set(activeTransactions.map(({ categoryId }) => categoryId ?? uncategorizedId));
});

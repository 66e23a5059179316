import { budgetOverview } from '@/src/ledger/budgetOverview';
import { memoizeByObject } from '@/src/ledger/memoizeByObject';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';

export interface CategoryAmount {
  /** A category's, or "uncategorized". */
  id: string;
  amount: number;
}

export const uncategorized = 'uncategorized';

/** What each category cost in a month, largest first. Of equal amounts, the one that the records name first. */
export function categorySpending(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
): CategoryAmount[] {
  const ids = new Set([...categoriesOf(transactions), ...splits.map(({ categoryId }) => categoryId)]);
  return [...ids]
    .map((id) => {
      const pocket = { categoryId: id === uncategorized ? null : id, defaultLimit: 0 };
      return { id, amount: budgetOverview(pocket, month, transactions, null, splits).spent };
    })
    .filter(({ amount }) => amount > 0)
    .sort((one, other) => other.amount - one.amount);
}

/** A refund whose share cannot be told leaves the month without categories, not the person without the month. */
export function spendingOrNone(...records: Parameters<typeof categorySpending>): CategoryAmount[] {
  try {
    return categorySpending(...records);
  } catch {
    return [];
  }
}

const categoriesOf = memoizeByObject((transactions: Transaction[]) => {
  const kept = transactions.filter(({ deletedAt }) => !deletedAt);
  return new Set(kept.map(({ categoryId }) => categoryId ?? uncategorized));
});

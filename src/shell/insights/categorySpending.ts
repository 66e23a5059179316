import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import { recordsOfMonth } from '@/src/ledger/recordsOfMonth';

export interface CategoryAmount {
  /** A category's, or "uncategorized". */
  id: string;
  amount: number;
}

const uncategorized = 'uncategorized';

/** What each category cost in a month, largest first. Of equal amounts, the one that the records name first. */
export function categorySpending(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
): CategoryAmount[] {
  const kept = transactions.filter(({ deletedAt }) => !deletedAt);
  const ids = new Set([
    ...kept.map(({ categoryId }) => categoryId ?? uncategorized),
    ...splits.map(({ categoryId }) => categoryId),
  ]);
  const records = recordsOfMonth(kept, month);
  return [...ids]
    .map((id) => {
      const pocket = { categoryId: id === uncategorized ? null : id, defaultLimit: 0 };
      return { id, amount: budgetOverview(pocket, month, records, null, splits).spent };
    })
    .filter(({ amount }) => amount > 0)
    .sort((one, other) => other.amount - one.amount);
}

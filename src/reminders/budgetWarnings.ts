import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Budget, Transaction, TransactionSplit } from '@/src/ledger/records';

export interface MonthSpending {
  transactions: Transaction[];
  splits?: TransactionSplit[];
  budgets: Budget[];
  /** The limit of each budget for this month, by budget id. */
  periodLimits?: ReadonlyMap<string, number>;
}

/** Returns the budgets that are nearly spent. Throws if a record is damaged. */
export function budgetWarnings({
  transactions,
  splits,
  budgets,
  month,
  periodLimits,
}: MonthSpending & { month: string }): Budget[] {
  return budgets.filter((budget) => {
    if (!budget.active || budget.deletedAt) return false;
    const { limit, spent } = budgetOverview(
      budget,
      month,
      transactions,
      periodLimits?.get(budget.id),
      splits,
    );
    // Multiplying avoids the rounding errors of a division.
    return spent > 0 && spent * 100 >= limit * budget.alertPercent;
  });
}

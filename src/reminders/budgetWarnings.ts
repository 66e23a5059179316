import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Budget, Transaction, TransactionSplit } from '@/src/ledger/records';

export interface MonthSpending {
  transactions: Transaction[];
  splits?: TransactionSplit[];
  budgets: Budget[];
  /** Each budget's limit for this month, by budget id. Missing budgets use their default limit. */
  periodLimits?: ReadonlyMap<string, number>;
}

/** Returns the budgets whose spending has reached the user's warning threshold. Throws if a record is damaged. */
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
    // Multiplies instead of dividing, because a division could cause rounding errors.
    return spent > 0 && spent * 100 >= limit * budget.alertPercent;
  });
}

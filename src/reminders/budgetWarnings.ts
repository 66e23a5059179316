import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Budget, Transaction, TransactionSplit } from '@/src/ledger/records';

export interface MonthSpending {
  transactions: Transaction[];
  splits?: TransactionSplit[];
  budgets: Budget[];
  /** The limits of the month, by budget. A budget that isn't there has the limit of every month. */
  periodLimits?: ReadonlyMap<string, number>;
}

/** The budgets of which so much is spent that the person wants to hear of it. Fails when a record is damaged. */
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
    // In whole numbers: 80% of a limit is met to the dong. A pocket whose limit was moved away has none left to spend.
    return spent > 0 && spent * 100 >= limit * budget.alertPercent;
  });
}

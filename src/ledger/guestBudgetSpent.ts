import { budgetOverview } from './budgetOverview';
import type { GuestFinance } from './guestFinance';
import { inDong } from './inDong';
import type { Budget } from './records';

/** What a pocket has spent in one month of the device-only document. */
export function guestBudgetSpent(document: GuestFinance, budget: Budget, month: string): number {
  const splits = Object.values(document.splits).flat();
  return budgetOverview(budget, month, inDong(document.transactions, document.accounts), null, splits).spent;
}

import { budgetOverview } from './budgetOverview';
import type { GuestFinance } from './guestFinance';
import { inDong } from './vndTransactions';
import { keptWith } from './memoizeByObject';
import type { Budget } from './records';

/** What a pocket has spent in one month of the device-only document. */
export function guestBudgetSpent(document: GuestFinance, budget: Budget, month: string): number {
  const transactions = inDong(document.transactions, document.accounts);
  return budgetOverview(budget, month, transactions, null, allSplits(document.splits)).spent;
}

/** The splits of all transactions in one list. */
export const allSplits = keptWith((splits: GuestFinance['splits']) => Object.values(splits).flat());

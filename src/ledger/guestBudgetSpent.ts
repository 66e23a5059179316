import { budgetOverview } from './budgetOverview';
import type { GuestFinance } from './guestFinance';
import { memoizeByObject } from './memoizeByObject';
import type { Budget } from './records';
import { vndTransactions } from './vndTransactions';

/** What a pocket has spent in one month of the device-only document. */
export function guestBudgetSpent(document: GuestFinance, budget: Budget, month: string): number {
  const transactions = vndTransactions(document.transactions, document.accounts);
  return budgetOverview(budget, month, transactions, null, allSplits(document.splits)).spent;
}

/** The splits of all transactions in one list. */
export const allSplits = memoizeByObject((splits: GuestFinance['splits']) => Object.values(splits).flat());

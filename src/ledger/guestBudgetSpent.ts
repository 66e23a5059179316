import { budgetOverview } from './budgetOverview';
import type { GuestFinance } from './guestFinance';
import { memoizeByObject } from './memoizeByObject';
import type { Budget } from './records';
import { getVndTransactions } from './vndTransactions';

/** Returns how much of a budget is spent in one month, in device-only mode. */
export function guestBudgetSpent(document: GuestFinance, budget: Budget, month: string): number {
  const transactions = getVndTransactions(document.transactions, document.accounts);
  return budgetOverview(budget, month, transactions, null, getAllSplits(document.splits)).spent;
}

export const getAllSplits = memoizeByObject((splits: GuestFinance['splits']) => Object.values(splits).flat());

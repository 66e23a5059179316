import { isAdjustment } from './reconciliation';
import type { Transaction } from './records';
import { dayMs } from './timeZoneDays';

/* Comparisons between months need periods in which the user recorded transactions regularly. */

/** Whether the transaction is income, an expense or a refund, and not an adjustment. */
export const isIncomeOrSpending = (transaction: Transaction): boolean =>
  !transaction.deletedAt && transaction.kind !== 'transfer' && !isAdjustment(transaction);

/** If there are no transactions for more days than this, the data of the period is incomplete. */
export const maxDaysWithoutTransactions = 14;

/**
 * Returns a function that checks whether a period has no long gaps without transactions. `days` are the days with
 * transactions.
 */
export function createCompletePeriodCheck(
  days: Iterable<string>,
  today: string,
): (from: string, through: string) => boolean {
  const gaps: { lastDay: string; nextDay: string }[] = [];
  let previous = { day: '', time: Number.NEGATIVE_INFINITY };
  for (const day of [...new Set([...days, today])].sort()) {
    const time = Date.parse(day);
    if (time - previous.time > maxDaysWithoutTransactions * dayMs)
      gaps.push({ lastDay: previous.day, nextDay: day });
    previous = { day, time };
  }
  return (from, through) => !gaps.some(({ lastDay, nextDay }) => lastDay < through && from < nextDay);
}

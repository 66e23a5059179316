import { isAdjustment } from './reconciliation';
import type { Transaction } from './records';
import { msPerDay } from './timeZoneDays';

/** True for income, expenses and refunds. False for transfers, adjustments and archived transactions. */
export const isIncomeOrSpending = (transaction: Transaction): boolean =>
  !transaction.deletedAt && transaction.kind !== 'transfer' && !isAdjustment(transaction);

/** If the user recorded no transactions for more days than this, the period is incomplete. */
export const maxDaysWithoutTransactions = 14;

/** Returns a function that checks whether the user recorded transactions regularly in a period. */
export function createCompletePeriodCheck(
  days: Iterable<string>,
  today: string,
): (from: string, through: string) => boolean {
  const periodsWithoutTransactions: { dayBeforeGap: string; dayAfterGap: string }[] = [];
  let previousDay = { day: '', time: Number.NEGATIVE_INFINITY };
  for (const day of [...new Set([...days, today])].sort()) {
    const dayStartMs = Date.parse(day);
    if (dayStartMs - previousDay.time > maxDaysWithoutTransactions * msPerDay)
      periodsWithoutTransactions.push({ dayBeforeGap: previousDay.day, dayAfterGap: day });
    previousDay = { day, time: dayStartMs };
  }
  return (from, through) =>
    !periodsWithoutTransactions.some(
      ({ dayBeforeGap, dayAfterGap }) => dayBeforeGap < through && from < dayAfterGap,
    );
}

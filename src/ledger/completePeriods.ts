import { isAdjustment } from './reconciliation';
import type { Transaction } from './records';
import { dayMs } from './timeZoneDays';

/*
 * What may be compared. Whoever says "usually" or "more than last month" asks both.
 */

/** Only what was earned and spent comes again. The rest went to another wallet, or put a balance right. */
export const isIncomeOrSpending = (transaction: Transaction): boolean =>
  !transaction.deletedAt && transaction.kind !== 'transfer' && !isAdjustment(transaction);

/** After two weeks without an entry, nobody can tell whether nothing was spent or nothing written down. */
export const maxDaysWithoutTransactions = 14;

/**
 * Whether somebody wrote down what they spent from one day through another, by the days that have an entry. One old
 * receipt is no beginning, and who comes back after a pause has spent something meanwhile.
 */
export function createRecordingCheck(
  days: Iterable<string>,
  today: string,
): (from: string, through: string) => boolean {
  const pauses: { last: string; next: string }[] = [];
  let last = { day: '', time: Number.NEGATIVE_INFINITY };
  for (const day of [...new Set([...days, today])].sort()) {
    const time = Date.parse(day);
    if (time - last.time > maxDaysWithoutTransactions * dayMs) pauses.push({ last: last.day, next: day });
    last = { day, time };
  }
  return (from, through) => !pauses.some(({ last, next }) => last < through && from < next);
}

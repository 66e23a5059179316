import { incrementalGroupBy } from './incrementalGroupBy';
import { monthAt, utcMonth } from './months';
import type { Transaction } from './records';
import { getDayFormatter } from './timeZoneDays';

/* These functions group transactions by month. When the list changes, only the changed part is grouped again. */

const noTransactions: Transaction[] = [];

/** Returns the transactions of a month "YYYY-MM" in a time zone. Throws if the time zone is unknown. */
export const transactionsOfMonth = (
  transactions: Transaction[],
  month: string,
  timeZone: string,
): Transaction[] => groupByLocalMonth(transactions, timeZone).get(month) ?? noTransactions;

/** Returns the transactions of a month "YYYY-MM" in UTC. */
export const transactionsOfUtcMonth = (transactions: Transaction[], month: string): Transaction[] =>
  groupByUtcMonth(transactions).get(month) ?? noTransactions;

/** Returns the transactions that are in `month` in UTC, but already in the next month in the time zone. */
export const transactionsInNextLocalMonth = (transactions: Transaction[], month: string, timeZone: string) =>
  transactionsOfUtcMonth(transactions, month).filter(
    ({ occurredAt, deletedAt }) => !deletedAt && monthAt(occurredAt, timeZone) > month,
  );

export const groupByUtcMonth = incrementalGroupBy(({ occurredAt }: Transaction) => utcMonth(occurredAt));

const groupFunctionByTimeZone = new Map<string, typeof groupByUtcMonth>();

/** Groups the transactions by their month in a time zone. */
export function groupByLocalMonth(transactions: Transaction[], timeZone: string): Map<string, Transaction[]> {
  getDayFormatter(timeZone);
  const groupByMonth =
    groupFunctionByTimeZone.get(timeZone) ??
    incrementalGroupBy(({ occurredAt }: Transaction) => monthAt(occurredAt, timeZone));
  groupFunctionByTimeZone.set(timeZone, groupByMonth);
  return groupByMonth(transactions);
}

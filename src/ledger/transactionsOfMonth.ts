import { createIncrementalGroupBy } from './incrementalGroupBy';
import { getMonthInTimeZone, getUtcMonth } from './months';
import type { Transaction } from './records';
import { getDayFormatter } from './timeZoneDays';

const emptyTransactionList: Transaction[] = [];

/** Returns the transactions of a month "YYYY-MM" in a time zone. Throws if the time zone is unknown. */
export const getTransactionsOfMonth = (
  transactions: Transaction[],
  month: string,
  timeZone: string,
): Transaction[] => groupByLocalMonth(transactions, timeZone).get(month) ?? emptyTransactionList;

/** Returns the transactions of a month "YYYY-MM" in UTC. */
export const getTransactionsOfUtcMonth = (transactions: Transaction[], month: string): Transaction[] =>
  groupByUtcMonth(transactions).get(month) ?? emptyTransactionList;

/** Returns the transactions that belong to `month` in UTC, but to the next month in the user's time zone. */
export const getTransactionsInNextLocalMonth = (
  transactions: Transaction[],
  month: string,
  timeZone: string,
) =>
  getTransactionsOfUtcMonth(transactions, month).filter(
    ({ occurredAt, deletedAt }) => !deletedAt && getMonthInTimeZone(occurredAt, timeZone) > month,
  );

export const groupByUtcMonth = createIncrementalGroupBy(({ occurredAt }: Transaction) =>
  getUtcMonth(occurredAt),
);

const groupByMonthFunctions = new Map<string, typeof groupByUtcMonth>();

/** Groups the transactions by their month in a time zone. */
export function groupByLocalMonth(transactions: Transaction[], timeZone: string): Map<string, Transaction[]> {
  getDayFormatter(timeZone);
  const groupByMonth =
    groupByMonthFunctions.get(timeZone) ??
    createIncrementalGroupBy(({ occurredAt }: Transaction) => getMonthInTimeZone(occurredAt, timeZone));
  groupByMonthFunctions.set(timeZone, groupByMonth);
  return groupByMonth(transactions);
}

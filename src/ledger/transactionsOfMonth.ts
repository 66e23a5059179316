import { incrementalGroupBy } from './incrementalGroupBy';
import { utcMonth, zoneMonth } from './months';
import type { Transaction } from './records';
import { calendarOf } from './timeZoneDays';

/*
 * A list's transactions by month. Whoever asks first walks through the list; the others find it done, and the next list is
 * looked at only where it changed. Which of the two months counts where is told in months.ts.
 */

const none: Transaction[] = [];

/** The records of a month ("YYYY-MM") on the wall of the zone, in their order. Fails for a zone that is not known. */
export const recordsOfMonth = (transactions: Transaction[], month: string, timeZone: string): Transaction[] =>
  zoneMonths(transactions, timeZone).get(month) ?? none;

/** The records of a month ("YYYY-MM") in UTC, in their order. */
export const recordsOfUtcMonth = (transactions: Transaction[], month: string): Transaction[] =>
  utcMonths(transactions).get(month) ?? none;

/** What a month in UTC takes from the next one on the wall of the zone: in Vietnam, all before seven on its first morning. */
export const entriesOfNextMonth = (transactions: Transaction[], month: string, timeZone: string) =>
  recordsOfUtcMonth(transactions, month).filter(
    ({ occurredAt, deletedAt }) => !deletedAt && zoneMonth(occurredAt, timeZone) > month,
  );

export const utcMonths = incrementalGroupBy(({ occurredAt }: Transaction) => utcMonth(occurredAt));

const zones = new Map<string, typeof utcMonths>();

/** All months on the wall of the zone. */
export function zoneMonths(transactions: Transaction[], timeZone: string): Map<string, Transaction[]> {
  calendarOf(timeZone);
  const monthsOf =
    zones.get(timeZone) ??
    incrementalGroupBy(({ occurredAt }: Transaction) => zoneMonth(occurredAt, timeZone));
  zones.set(timeZone, monthsOf);
  return monthsOf(transactions);
}

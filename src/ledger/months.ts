import { dayAt } from './timeZoneDays';

/*
 * A transaction's month is told in two ways, and they are never swapped: pockets, month closes and the other rules of
 * device-only mode take the month of the UTC text; balances and lists take the month on the wall of the person's zone.
 */

/** The month ("YYYY-MM") of an instant in UTC. */
export function utcMonth(instant: string): string {
  return instant.slice(0, 7);
}

export function isMonth(text: unknown): text is string {
  return typeof text === 'string' && /^\d{4}-(0[1-9]|1[0-2])$/.test(text);
}

/** The first instant of the month after it, in UTC. */
export function startOfNextMonth(month: string): Date {
  const next = new Date(`${month}-01T00:00:00.000Z`);
  next.setUTCMonth(next.getUTCMonth() + 1);
  return next;
}

/** The month ("YYYY-MM") that the calendar on the wall of that zone shows; empty for an instant that can't be read. */
export function zoneMonth(instant: string, timeZone: string): string {
  const date = new Date(instant);
  const day = date.getUTCDate();
  // Asking the zone's calendar is slow on a phone, and only needed near the ends of a month: no zone is a whole day away
  // from UTC.
  return (day > 1 && day < 28 ? date.toISOString() : dayAt(date, timeZone)).slice(0, 7);
}

export function transactionMonthAt(instant: string, timeZone: string): string {
  const month = zoneMonth(instant, timeZone);
  if (!month) throw new Error('Invalid transaction instant');
  return month;
}

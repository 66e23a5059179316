import { getDayAt } from './timeZoneDays';

/* Budgets use months in UTC. Summaries and lists use months in the user's time zone. */

/** Returns the month in UTC as "YYYY-MM". */
export function getUtcMonth(instant: string): string {
  return instant.slice(0, 7);
}

export function isMonth(text: unknown): text is string {
  return typeof text === 'string' && /^\d{4}-(0[1-9]|1[0-2])$/.test(text);
}

/** Returns the first moment of the next month in UTC. */
export function getStartOfNextMonth(month: string): Date {
  const nextMonthStart = new Date(`${month}-01T00:00:00.000Z`);
  nextMonthStart.setUTCMonth(nextMonthStart.getUTCMonth() + 1);
  return nextMonthStart;
}

/** Returns the month in a time zone as "YYYY-MM", or an empty text if the instant is invalid. */
export function getMonthInTimeZone(instant: string, timeZone: string): string {
  const date = new Date(instant);
  const day = date.getUTCDate();
  // In the middle of a month, the month is the same in all time zones.
  return (day > 1 && day < 28 ? date.toISOString() : getDayAt(date, timeZone)).slice(0, 7);
}

export function transactionMonthAt(instant: string, timeZone: string): string {
  const month = getMonthInTimeZone(instant, timeZone);
  if (!month) throw new Error('Invalid transaction instant');
  return month;
}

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

/** The month's first instant in UTC. */
function startOfMonth(month: string): Date {
  return new Date(`${month}-01T00:00:00.000Z`);
}

export function startOfNextMonth(month: string): Date {
  const next = startOfMonth(month);
  next.setUTCMonth(next.getUTCMonth() + 1);
  return next;
}

const calendars = new Map<string, Intl.DateTimeFormat>();

/** Fails for a zone that the platform does not know. */
function calendarOf(timeZone: string): Intl.DateTimeFormat {
  let calendar = calendars.get(timeZone);
  if (!calendar) {
    calendar = new Intl.DateTimeFormat('en-US', { timeZone, year: 'numeric', month: '2-digit' });
    calendars.set(timeZone, calendar);
  }
  return calendar;
}

function monthAt(time: number, timeZone: string): string {
  const parts = calendarOf(timeZone).formatToParts(time);
  const part = (type: 'year' | 'month') => parts.find((candidate) => candidate.type === type)?.value;
  return `${part('year')}-${part('month')}`;
}

/** The month ("YYYY-MM") that the calendar on the wall of that zone shows. */
export function transactionMonthAt(instant: string, timeZone: string): string {
  const time = Date.parse(instant);
  if (Number.isNaN(time)) throw new Error('Invalid transaction instant');
  return monthAt(time, timeZone);
}

/**
 * Tells whether an instant (in milliseconds) lies in this month of the zone, for long lists. Asking the zone's calendar
 * is slow on a phone, and only needed near the ends of the month: no zone is a whole day away from UTC.
 */
export function monthTestAt(month: string, timeZone: string): (time: number) => boolean {
  calendarOf(timeZone);
  const day = 24 * 60 * 60 * 1000;
  const start = startOfMonth(month).getTime();
  const end = startOfNextMonth(month).getTime();
  return (time) => {
    if (time < start - day || time >= end + day) return false;
    return (time >= start + day && time < end - day) || monthAt(time, timeZone) === month;
  };
}

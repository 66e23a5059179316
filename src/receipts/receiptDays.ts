import { localCalendarDay } from '@/src/i18n/format';
import { isDay } from '@/src/ledger/recordChecks';
import { getDayAt } from '@/src/ledger/timeZoneDays';

/** Converts the date on a receipt to a day such as "2024-05-06". Null if the date is missing or invalid. */
export function parseReceiptDay(date: string | null): string | null {
  const day = date?.slice(0, 10);
  return date && isValidDate(new Date(date)) && isDay(day) ? day : null;
}

/** Returns noon on the day of the purchase, because the exact time is unknown. */
export function receiptCaptureDate(
  chosenDay: string | null,
  receiptDate: string | null,
  now = new Date(),
): string {
  const day = parseReceiptDay(receiptDate) ?? (isDay(chosenDay) ? chosenDay : null);
  if (!day) return now.toISOString();
  const noon = new Date(`${day}T12:00:00`);
  const isTodayBeforeNoon = day === localCalendarDay(now) && noon > now;
  return (isTodayBeforeNoon ? now : noon).toISOString();
}

const utcMidnightSuffix = 'T00:00:00.000Z';

/** Converts a day to midnight in UTC. */
export const convertDayToUtcMidnight = (day: string): string => day + utcMidnightSuffix;

/** True if only the day of the purchase is known, and not the time. */
export const isDayOnly = (instant: string): boolean => instant.endsWith(utcMidnightSuffix);

/** Returns the day of a purchase as "YYYY-MM-DD". Null if it is unknown. */
export const purchaseDay = (purchasedAt: string | null | undefined): string | null =>
  purchasedAt && isDayOnly(purchasedAt) ? parseReceiptDay(purchasedAt) : toLocalDay(purchasedAt);

/** Returns the day on which the calendar shows a receipt. */
export const calendarReceiptDay = (
  { purchasedAt, createdAt }: { purchasedAt?: string | null; createdAt?: string | null },
  fallback?: string | null,
): string | null => purchaseDay(purchasedAt) ?? toLocalDay(fallback) ?? toLocalDay(createdAt);

/** Returns the day in the time zone of the device. Null if the time is missing or invalid. */
const toLocalDay = (instant: string | null | undefined) => (instant && getDayAt(instant)) || null;

const isValidDate = (date: Date) => !Number.isNaN(date.getTime());

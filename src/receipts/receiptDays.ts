import { localCalendarDay } from '@/src/i18n/format';

/** A day "YYYY-MM-DD" that stands in the calendar, else null. */
export function receiptCalendarDate(value: unknown): string | null {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return null;
  const midnight = new Date(`${value}T00:00:00.000Z`);
  // Engines differ on 30 February: some refuse it, some roll it over into March.
  return isInstant(midnight) && midnight.toISOString().startsWith(value) ? value : null;
}

/** The day of a date that was read from a receipt, or null when it is none. */
export const readReceiptDay = (date: string | null): string | null =>
  date && isInstant(new Date(date)) ? receiptCalendarDate(date.slice(0, 10)) : null;

/**
 * When a purchase happened: at noon, here, on the day that was read from the receipt, else on the day that the person
 * chose; now when nobody knows a day.
 */
export function receiptCaptureDate(
  chosenDay: string | null,
  readDate: string | null,
  now = new Date(),
): string {
  const day = readReceiptDay(readDate) ?? receiptCalendarDate(chosenDay);
  return (day ? new Date(`${day}T12:00:00`) : now).toISOString();
}

/** The day on the phone's calendar on which a receipt belongs: of its purchase, else the fallback's, else of its making. */
export function calendarReceiptDay(
  { purchasedAt, createdAt }: { purchasedAt?: string | null; createdAt?: string | null },
  fallback?: string | null,
): string | null {
  for (const instant of [purchasedAt, fallback, createdAt]) {
    const date = instant ? new Date(instant) : null;
    if (date && isInstant(date)) return localCalendarDay(date);
  }
  return null;
}

const isInstant = (date: Date) => !Number.isNaN(date.getTime());

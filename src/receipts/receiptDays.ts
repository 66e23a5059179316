import { localCalendarDay } from '@/src/i18n/format';
import { isDay } from '@/src/ledger/recordChecks';

/** The day of a date that was read from a receipt, or null when it is none. */
export function readReceiptDay(date: string | null): string | null {
  const day = date?.slice(0, 10);
  return date && isInstant(new Date(date)) && isDay(day) ? day : null;
}

/**
 * When a purchase happened: at noon, here, on the day that was read from the receipt, else on the day that the person
 * chose; now when nobody knows a day.
 */
export function receiptCaptureDate(
  chosenDay: string | null,
  readDate: string | null,
  now = new Date(),
): string {
  const day = readReceiptDay(readDate) ?? (isDay(chosenDay) ? chosenDay : null);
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

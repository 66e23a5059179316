import { localCalendarDay } from '@/src/i18n/format';
import { isDay } from '@/src/ledger/recordChecks';
import { dayAt } from '@/src/ledger/timeZoneDays';

/** The day of a date that was read from a receipt, or null when it is none. */
export function readReceiptDay(date: string | null): string | null {
  const day = date?.slice(0, 10);
  return date && isInstant(new Date(date)) && isDay(day) ? day : null;
}

/**
 * When a purchase happened: at noon, here, on the day that was read from the receipt, else on the day that the person
 * chose; now when nobody knows a day. Breakfast happened now, too: it must not wait for noon to count.
 */
export function receiptCaptureDate(
  chosenDay: string | null,
  readDate: string | null,
  now = new Date(),
): string {
  const day = readReceiptDay(readDate) ?? (isDay(chosenDay) ? chosenDay : null);
  if (!day) return now.toISOString();
  const noon = new Date(`${day}T12:00:00`);
  const isToCome = day === localCalendarDay(now) && noon > now;
  return (isToCome ? now : noon).toISOString();
}

const midnight = 'T00:00:00.000Z';

/** A day that somebody chose for a purchase, whose time nobody knows. */
export const instantOfDay = (day: string): string => day + midnight;

/** Whether an instant tells a day only: it is the same day in every time zone then. */
export const isDayOnly = (instant: string): boolean => instant.endsWith(midnight);

/** The day of a purchase; null when nobody can tell. */
export const purchaseDay = (purchasedAt: string | null | undefined): string | null =>
  purchasedAt && isDayOnly(purchasedAt) ? readReceiptDay(purchasedAt) : phoneDay(purchasedAt);

/** The day on which a receipt belongs: of its purchase, else the fallback's, else of its making. */
export const calendarReceiptDay = (
  { purchasedAt, createdAt }: { purchasedAt?: string | null; createdAt?: string | null },
  fallback?: string | null,
): string | null => purchaseDay(purchasedAt) ?? phoneDay(fallback) ?? phoneDay(createdAt);

/** On the phone's calendar. */
const phoneDay = (instant: string | null | undefined) => (instant && dayAt(instant)) || null;

const isInstant = (date: Date) => !Number.isNaN(date.getTime());

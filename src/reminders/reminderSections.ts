import { localCalendarDay } from '@/src/i18n/format';
import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import { isDay } from '@/src/ledger/recordChecks';
import { msPerDay } from '@/src/ledger/timeZoneDays';
import { parseDueDate, type ReminderItem } from './collectReminders';

/** Returns the reminders that the screen shows, grouped by date. */
export function getReminderSections(reminders: ReminderItem[], now: number) {
  const startOfToday = new Date(now).setHours(0, 0, 0, 0);
  const visibleReminders = reminders.filter(
    ({ dueAt, notifyAt }) => notifyAt === null || parseDueDate(dueAt) <= now + 7 * msPerDay,
  );
  return {
    visibleReminders,
    /** Reminders that are due today or later. */
    today: visibleReminders.filter(({ dueAt }) => parseDueDate(dueAt) >= startOfToday),
    earlier: visibleReminders.filter(({ dueAt }) => parseDueDate(dueAt) < startOfToday),
  };
}

/** Returns the time for reminders that are due today, and the date for all others. */
export function formatReminderDate(dueAt: string, now: number, language: Language): string {
  const dueDate = new Date(parseDueDate(dueAt));
  const isToday = localCalendarDay(dueDate) === localCalendarDay(new Date(now));
  return formatDateInWords(dueDate, language, undefined, isToday && !isDay(dueAt) ? 'time' : 'day');
}

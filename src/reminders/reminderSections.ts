import { localCalendarDay } from '@/src/i18n/format';
import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import { isDay } from '@/src/ledger/recordChecks';
import { dayMs } from '@/src/ledger/timeZoneDays';
import { parseDueDate, type ReminderItem } from './collectReminders';

/** Returns the reminders that the screen shows: those due within a week, or whose notification time has passed. */
export function reminderSections(reminders: ReminderItem[], now: number) {
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const visible = reminders.filter(
    ({ dueAt, notifyAt }) => notifyAt === null || parseDueDate(dueAt) <= now + 7 * dayMs,
  );
  return {
    visible,
    /** Reminders that are due today or later. */
    today: visible.filter(({ dueAt }) => parseDueDate(dueAt) >= midnight),
    earlier: visible.filter(({ dueAt }) => parseDueDate(dueAt) < midnight),
  };
}

/** Returns the time if the reminder is due today, otherwise the date. */
export function formatReminderDate(dueAt: string, now: number, language: Language): string {
  const dueDate = new Date(parseDueDate(dueAt));
  const isToday = localCalendarDay(dueDate) === localCalendarDay(new Date(now));
  return formatDateInWords(dueDate, language, undefined, isToday && !isDay(dueAt) ? 'time' : 'day');
}

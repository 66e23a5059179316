import { localCalendarDay } from '@/src/i18n/format';
import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import { isDay } from '@/src/ledger/recordChecks';
import { dayMs } from '@/src/ledger/timeZoneDays';
import { dueTime, type ReminderItem } from './collectReminders';

/** The reminders that matter by now: due within a week, or told of already. */
export function reminderSections(reminders: ReminderItem[], now: number) {
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const visible = reminders.filter(
    ({ dueAt, notifyAt }) => notifyAt === null || dueTime(dueAt) <= now + 7 * dayMs,
  );
  return {
    visible,
    /** And later. */
    today: visible.filter(({ dueAt }) => dueTime(dueAt) >= midnight),
    earlier: visible.filter(({ dueAt }) => dueTime(dueAt) < midnight),
  };
}

/** The time of what is due today; the date of all else, which "12:00" alone would turn into today's. */
export function dueText(dueAt: string, now: number, language: Language): string {
  const due = new Date(dueTime(dueAt));
  const isToday = localCalendarDay(due) === localCalendarDay(new Date(now));
  return formatDateInWords(due, language, undefined, isToday && !isDay(dueAt) ? 'time' : 'day');
}

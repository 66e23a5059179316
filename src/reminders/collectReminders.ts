import { localCalendarDay } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { reminderLabel } from '@/src/i18n/reminderTexts';
import type { Keepsake } from '@/src/keepsakes/keepsake';
import { hasDayFormat, isDay } from '@/src/ledger/recordChecks';
import type { Bill, Subscription } from '@/src/ledger/records';
import { msPerDay } from '@/src/ledger/timeZoneDays';
import { budgetWarnings, type MonthSpending } from './budgetWarnings';

export interface ReminderItem {
  /** Contains the due date, so that each payment of a subscription has its own reminder. */
  id: string;
  label: string;
  /** The due date, either as a timestamp or as a day ("YYYY-MM-DD"). */
  dueAt: string;
  /** When to notify the user, in milliseconds. Null if no notification has to be scheduled. */
  notifyAt: number | null;
}

export type ReminderKeepsake = Pick<Keepsake, 'id' | 'title' | 'returnUntil' | 'warrantyUntil'>;

export interface ReminderSources extends MonthSpending {
  bills: Bill[];
  /** The subscriptions with their next due date, which may differ from the stored date. */
  subscriptions: Subscription[];
  keepsakes: ReminderKeepsake[];
}

/** Returns reminders for due dates, deadlines and nearly spent budgets, latest due date first. */
export function collectReminders(
  { bills, subscriptions, keepsakes, ...spending }: ReminderSources,
  language: Language = 'vi',
  now = new Date(),
): ReminderItem[] {
  const reminders: ReminderItem[] = [];
  type Kind = Parameters<typeof reminderLabel>[0];
  const addReminder = (id: string, kind: Kind, title: string, dueAt: string, notifyAt: number | null) =>
    reminders.push({ id, label: reminderLabel(kind, title, dueAt, language), dueAt, notifyAt });
  /** Bills and subscriptions stay in the list for one day after their due date, because they can still be paid. */
  const isUpcoming = (dueAt: string, allowedDelayMs = msPerDay) =>
    parseDueDate(dueAt) >= now.getTime() - allowedDelayMs;

  for (const { id, title, dueAt, status, paidTransactionId, deletedAt } of bills) {
    const isUnpaid = !deletedAt && !paidTransactionId && status !== 'paid' && status !== 'cancelled';
    if (isUnpaid && isUpcoming(dueAt))
      addReminder(`bill:${id}:${dueAt}`, 'bill', title, dueAt, getNotificationTime(dueAt, 1));
  }
  for (const { id, title, nextDueAt, alertDays, active, deletedAt } of subscriptions) {
    if (!active || deletedAt || !isUpcoming(nextDueAt)) continue;
    addReminder(
      `sub:${id}:${nextDueAt}`,
      'subscription',
      title,
      nextDueAt,
      getNotificationTime(nextDueAt, alertDays),
    );
  }
  for (const { id, title, returnUntil, warrantyUntil } of keepsakes) {
    const keepsakeDeadlines = [
      ['return', returnUntil, 1],
      ['warranty', warrantyUntil, 7],
    ] as const;
    for (const [kind, day, daysBefore] of keepsakeDeadlines) {
      if (day && isUpcoming(day, 0))
        addReminder(`${kind}:${id}:${day}`, kind, title, day, getNotificationTime(day, daysBefore));
    }
  }
  const month = localCalendarDay(now).slice(0, 7);
  for (const { id, name } of budgetWarnings({ ...spending, month })) {
    addReminder(`budget:${id}:${month}`, 'budget', name, now.toISOString(), null);
  }
  return reminders.sort((one, other) => parseDueDate(other.dueAt) - parseDueDate(one.dueAt));
}

/** Returns the due date in milliseconds, or NaN if it is invalid. A day without a time counts as noon. */
export function parseDueDate(due: string): number {
  if (!hasDayFormat(due)) return Date.parse(due);
  return isDay(due) ? Date.parse(`${due}T12:00:00`) : Number.NaN;
}

/** Returns when to notify the user: at 9:00, some days before the due date. Null if that time has passed. */
function getNotificationTime(due: string, daysBefore: number): number | null {
  const notificationDate = new Date(parseDueDate(due));
  notificationDate.setDate(notificationDate.getDate() - daysBefore);
  const notificationTime = notificationDate.setHours(9, 0, 0, 0);
  return notificationTime > Date.now() ? notificationTime : null;
}

import { localCalendarDay } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { reminderLabel } from '@/src/i18n/reminderTexts';
import type { Keepsake } from '@/src/keepsakes/keepsake';
import { hasDayForm, isDay } from '@/src/ledger/recordChecks';
import type { Bill, Subscription } from '@/src/ledger/records';
import { dayMs } from '@/src/ledger/timeZoneDays';
import { budgetWarnings, type MonthSpending } from './budgetWarnings';

export interface ReminderItem {
  /** Names the date too: what falls due again is a new reminder, unread and yet to ring. */
  id: string;
  label: string;
  /** As the record has it: an instant, or a day "YYYY-MM-DD". */
  dueAt: string;
  /** In milliseconds. Null when that has passed, and for a pocket that runs low: the person hears of it at once. */
  notifyAt: number | null;
}

export type ReminderKeepsake = Pick<Keepsake, 'id' | 'title' | 'returnUntil' | 'warrantyUntil'>;

export interface ReminderSources extends MonthSpending {
  bills: Bill[];
  /** Each with the date that is next. */
  subscriptions: Subscription[];
  keepsakes: ReminderKeepsake[];
}

/** All that is due from now on, and the pockets that run low; the latest first. Fails when a budget's records are damaged. */
export function collectReminders(
  { bills, subscriptions, keepsakes, ...spending }: ReminderSources,
  language: Language = 'vi',
  now = new Date(),
): ReminderItem[] {
  const items: ReminderItem[] = [];
  type Kind = Parameters<typeof reminderLabel>[0];
  const add = (id: string, kind: Kind, title: string, dueAt: string, notifyAt: number | null) =>
    items.push({ id, label: reminderLabel(kind, title, dueAt, language), dueAt, notifyAt });
  /** What fell due within the last day can still be paid. */
  const isDue = (dueAt: string, grace = dayMs) => dueTime(dueAt) >= now.getTime() - grace;

  for (const { id, title, dueAt, status, paidTransactionId, deletedAt } of bills) {
    const isOpen = !deletedAt && !paidTransactionId && status !== 'paid' && status !== 'cancelled';
    if (isOpen && isDue(dueAt)) add(`bill:${id}:${dueAt}`, 'bill', title, dueAt, notifyDate(dueAt, 1));
  }
  for (const { id, title, nextDueAt, alertDays, active, deletedAt } of subscriptions) {
    if (!active || deletedAt || !isDue(nextDueAt)) continue;
    add(`sub:${id}:${nextDueAt}`, 'subscription', title, nextDueAt, notifyDate(nextDueAt, alertDays));
  }
  for (const { id, title, returnUntil, warrantyUntil } of keepsakes) {
    const ends = [
      ['return', returnUntil, 1],
      ['warranty', warrantyUntil, 7],
    ] as const;
    for (const [kind, day, daysBefore] of ends) {
      if (day && isDue(day, 0)) add(`${kind}:${id}:${day}`, kind, title, day, notifyDate(day, daysBefore));
    }
  }
  const month = localCalendarDay(now).slice(0, 7);
  for (const { id, name } of budgetWarnings({ ...spending, month })) {
    add(`budget:${id}:${month}`, 'budget', name, now.toISOString(), null);
  }
  return items.sort((one, other) => dueTime(other.dueAt) - dueTime(one.dueAt));
}

/** A bare day counts by its noon on the phone's own clock. Not a number for what is no date. */
export function dueTime(due: string): number {
  if (!hasDayForm(due)) return Date.parse(due);
  return isDay(due) ? Date.parse(`${due}T12:00:00`) : Number.NaN;
}

/** At nine in the morning, so many days before. Null when that has passed by the phone's clock. */
function notifyDate(due: string, daysBefore: number): number | null {
  const at = new Date(dueTime(due));
  at.setDate(at.getDate() - daysBefore);
  const time = at.setHours(9, 0, 0, 0);
  return time > Date.now() ? time : null;
}

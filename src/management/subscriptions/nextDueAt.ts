import type { Subscription } from '@/src/ledger/records';
import { dayMs } from '@/src/ledger/timeZoneDays';
import { cycleLength } from './cycleLength';

/**
 * When a recurring cost falls due next. Its record may keep the first date for good, since only an account's server moves
 * it on: then its rhythm tells, counted from that first date (31 January, 28 February, 31 March). A date is past once a
 * whole day has gone by. A paused cost stays at the date that was next when it was paused. Empty where a damaged record
 * tells no date.
 */
export function nextDueAt(
  { nextDueAt: first, cadence, cycleMonths, active, updatedAt }: Subscription,
  now: number,
): string {
  const past = (active ? now : Date.parse(updatedAt)) - dayMs;
  const due = new Date(first ?? '');
  if (Number.isNaN(due.getTime())) return '';
  if (!(due.getTime() < past)) return first;
  // Without a rhythm, no turn would ever come after the first.
  const isWeekly = cycleLength(cadence, cycleMonths) === 'week';
  const hasRhythm = isWeekly || (Number.isInteger(cycleMonths) && cycleMonths > 0);
  if (!hasRhythm) return '';
  for (let turn = 1; due.getTime() < past; turn += 1) {
    due.setTime(Date.parse(first));
    if (isWeekly) due.setDate(due.getDate() + 7 * turn);
    else addMonths(due, cycleMonths * turn);
  }
  return due.toISOString();
}

/** On the phone's own calendar, where noon stays noon when the clocks change. */
function addMonths(date: Date, months: number) {
  const [year, month] = [date.getFullYear(), date.getMonth() + months];
  const lastDay = new Date(year, month + 1, 0).getDate();
  date.setMonth(month, Math.min(date.getDate(), lastDay));
}

import type { Subscription } from '@/src/ledger/records';
import { msPerDay } from '@/src/ledger/timeZoneDays';
import { getCycleLength } from './cycleLength';

/** Calculates the next due date. Returns an empty text if the subscription is invalid. */
export function nextDueAt(
  { nextDueAt: firstDueAt, cadence, cycleMonths, active, updatedAt }: Subscription,
  now: number,
): string {
  const earliestNextDueTime = (active ? now : Date.parse(updatedAt)) - msPerDay;
  const dueDate = new Date(firstDueAt ?? '');
  if (Number.isNaN(dueDate.getTime())) return '';
  if (!(dueDate.getTime() < earliestNextDueTime)) return firstDueAt;
  // Prevents an endless loop if the subscription is invalid.
  const isWeekly = getCycleLength(cadence, cycleMonths) === 'week';
  const hasValidCycle = isWeekly || (Number.isInteger(cycleMonths) && cycleMonths > 0);
  if (!hasValidCycle) return '';
  for (let cycleCount = 1; dueDate.getTime() < earliestNextDueTime; cycleCount += 1) {
    dueDate.setTime(Date.parse(firstDueAt));
    if (isWeekly) dueDate.setDate(dueDate.getDate() + 7 * cycleCount);
    else addMonths(dueDate, cycleMonths * cycleCount);
  }
  return dueDate.toISOString();
}

/** Adds months to a date. The local time stays the same. */
function addMonths(date: Date, months: number) {
  const [year, month] = [date.getFullYear(), date.getMonth() + months];
  const lastDayOfMonth = new Date(year, month + 1, 0).getDate();
  date.setMonth(month, Math.min(date.getDate(), lastDayOfMonth));
}

import type { Bill } from '@/src/ledger/records';
import { dayMs } from '@/src/ledger/timeZoneDays';

export interface BillFigures {
  /** The next one first. */
  unpaid: Bill[];
  paid: Bill[];
  unpaidTotal: number;
  paidTotal: number;
}

/** What is still to be paid, and what has been. Cancelled bills count nowhere. */
export function billFigures(bills: Bill[]): BillFigures {
  const kept = bills.filter(({ status, deletedAt }) => status !== 'cancelled' && !deletedAt);
  const isUnpaid = ({ status }: Bill) => status === 'pending' || status === 'overdue';
  const unpaid = kept
    .filter(isUnpaid)
    .sort((one, other) => (one.dueAt < other.dueAt ? -1 : one.dueAt > other.dueAt ? 1 : 0));
  const paid = kept.filter((bill) => !isUnpaid(bill));
  return { unpaid, paid, unpaidTotal: total(unpaid), paidTotal: total(paid) };
}

const total = (bills: Bill[]): number => bills.reduce((sum, { amount }) => sum + amount, 0);

/** Whole days until an instant; negative once one has gone by since. */
export const daysUntil = (instant: string, now = Date.now()): number =>
  // Adding 0 makes a negative zero plain.
  Math.ceil((Date.parse(instant) - now) / dayMs) + 0;

/** How an unpaid bill stands. */
export function billDue(
  { dueAt, status }: Bill,
  now: number,
): { days: number; late: boolean; soon: boolean } {
  const days = daysUntil(dueAt, now);
  const late = status === 'overdue' || days < 0;
  return { days, late, soon: late || days <= 3 };
}

import type { Bill } from '@/src/ledger/records';
import { msPerDay } from '@/src/ledger/timeZoneDays';

export interface BillSummary {
  /** Sorted by due date. */
  unpaid: Bill[];
  paid: Bill[];
  unpaidTotal: number;
  paidTotal: number;
}

/** Separates unpaid bills from paid bills, and adds up their amounts. */
export function summarizeBills(bills: Bill[]): BillSummary {
  const activeBills = bills.filter(({ status, deletedAt }) => status !== 'cancelled' && !deletedAt);
  const isUnpaid = ({ status }: Bill) => status === 'pending' || status === 'overdue';
  const unpaid = activeBills
    .filter(isUnpaid)
    .sort((a, b) => (a.dueAt < b.dueAt ? -1 : a.dueAt > b.dueAt ? 1 : 0));
  const paid = activeBills.filter((bill) => !isUnpaid(bill));
  return { unpaid, paid, unpaidTotal: sumAmounts(unpaid), paidTotal: sumAmounts(paid) };
}

const sumAmounts = (bills: Bill[]): number => bills.reduce((sum, { amount }) => sum + amount, 0);

/** Returns the number of days until the given time, rounded up. */
export const daysUntil = (instant: string, now = Date.now()): number =>
  // Adding 0 changes -0 to 0.
  Math.ceil((Date.parse(instant) - now) / msPerDay) + 0;

/** Returns whether an unpaid bill is late or due soon. */
export function getDueState(
  { dueAt, status }: Bill,
  now: number,
): { daysUntilDue: number; late: boolean; isDueSoon: boolean } {
  const daysUntilDue = daysUntil(dueAt, now);
  const late = status === 'overdue' || daysUntilDue < 0;
  return { daysUntilDue, late, isDueSoon: late || daysUntilDue <= 3 };
}

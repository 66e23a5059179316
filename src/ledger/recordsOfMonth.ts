import { utcMonth } from './months';
import type { Transaction } from './records';

/**
 * What a month's spending is counted from: its own records, and the expenses of any time that its refunds pay back.
 * Pockets and categories are counted one by one, and each count walks through the whole list that it is given.
 */
export function recordsOfMonth(transactions: Transaction[], month: string): Transaction[] {
  const inMonth = transactions.filter(({ occurredAt }) => utcMonth(occurredAt) === month);
  const repaid = new Set(inMonth.map(({ refundOfTransactionId }) => refundOfTransactionId));
  return transactions.filter(({ id, occurredAt }) => utcMonth(occurredAt) === month || repaid.has(id));
}

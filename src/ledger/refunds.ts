import type { Transaction } from './records';

/** What has come back of an expense so far. */
export function refunded(expenseId: string, transactions: Transaction[]): number {
  let sum = 0;
  for (const { refundOfTransactionId, amount } of transactions) {
    if (refundOfTransactionId === expenseId) sum += amount;
  }
  return sum;
}

/** What can still come back of it. */
export const refundable = ({ id, amount }: Transaction, transactions: Transaction[]): number =>
  Math.max(0, amount - refunded(id, transactions));

import type { Transaction } from './records';

export const getRefunds = (expenseId: string, transactions: Transaction[]): Transaction[] =>
  transactions.filter(({ refundOfTransactionId }) => refundOfTransactionId === expenseId);

export const getRefundedAmount = (expenseId: string, transactions: Transaction[]): number =>
  getRefunds(expenseId, transactions).reduce((sum, { amount }) => sum + amount, 0);

/** Returns how much of an expense can still be refunded. */
export const getRefundableAmount = ({ id, amount }: Transaction, transactions: Transaction[]): number =>
  Math.max(0, amount - getRefundedAmount(id, transactions));

import type { Transaction } from './records';

/** What came back of an expense. */
export const refundsOf = (expenseId: string, transactions: Transaction[]): Transaction[] =>
  transactions.filter(({ refundOfTransactionId }) => refundOfTransactionId === expenseId);

/** How much that is so far. */
export const getRefundedAmount = (expenseId: string, transactions: Transaction[]): number =>
  refundsOf(expenseId, transactions).reduce((sum, { amount }) => sum + amount, 0);

/** What can still come back of it. */
export const getRefundableAmount = ({ id, amount }: Transaction, transactions: Transaction[]): number =>
  Math.max(0, amount - getRefundedAmount(id, transactions));

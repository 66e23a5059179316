import { groupBy } from './groupBy';
import { memoizeByObject } from './memoizeByObject';
import type { Budget, Transaction, TransactionSplit } from './records';
import { recordsOfUtcMonth } from './transactionsOfMonth';

export interface BudgetOverview {
  limit: number;
  /** Less refunds: may be negative. */
  spent: number;
  remaining: number;
  /** Share of the limit that is used; 0 without a limit. */
  percent: number;
}

/**
 * How much of a pocket's limit one month's spending has used. A split transaction counts by its splits, and a refund
 * takes back the pocket's share of the expense that it refunds. `categoryId` null counts uncategorised spending.
 */
export function budgetOverview(
  budget: Pick<Budget, 'defaultLimit'> & { categoryId: string | null },
  month: string,
  transactions: Transaction[],
  limitOverride?: number | null,
  splits: TransactionSplit[] = [],
): BudgetOverview {
  let spent = 0;
  for (const transaction of recordsOfUtcMonth(transactions, month)) {
    if (transaction.deletedAt) continue;
    const { kind } = transaction;
    if (kind !== 'expense' && kind !== 'refund') continue;
    const share = categoryShare(transaction, budget.categoryId, transactions, splits);
    spent += kind === 'expense' ? share : -share;
  }

  const limit = limitOverride ?? budget.defaultLimit;
  return {
    limit,
    spent,
    remaining: limit - spent,
    // Rounding a small negative share gives -0.
    percent: limit > 0 ? Math.round((spent / limit) * 100) + 0 : 0,
  };
}

/** How much of one of the transactions belongs to a category; null stands for none. */
export function categoryShare(
  transaction: Transaction,
  categoryId: string | null,
  transactions: Transaction[],
  splits: TransactionSplit[],
): number {
  const { id, kind, amount, refundOfTransactionId } = transaction;
  const parts = splitsByTransaction(splits).get(id);
  if (parts)
    return parts.reduce((sum, part) => (part.categoryId === categoryId ? sum + part.amount : sum), 0);
  if (kind !== 'refund') return transaction.categoryId === categoryId ? amount : 0;
  const expense = refundOfTransactionId ? expensesById(transactions).get(refundOfTransactionId) : undefined;
  if (!expense) return 0;
  return proportion(amount, categoryShare(expense, categoryId, transactions, splits), expense.amount);
}

// Pockets and categories are counted one by one, each from the same lists.

const splitsByTransaction = memoizeByObject((splits: TransactionSplit[]) =>
  groupBy(
    splits.filter(({ deletedAt }) => !deletedAt),
    ({ transactionId }) => transactionId,
  ),
);

export const expensesById = memoizeByObject(
  (transactions: Transaction[]) =>
    new Map(
      transactions
        .filter(({ deletedAt, kind }) => !deletedAt && kind === 'expense')
        .map((expense) => [expense.id, expense]),
    ),
);

/** amount × share ÷ whole, exact, halves rounded up. */
function proportion(amount: number, share: number, whole: number): number {
  const valid = [amount, share, whole].every((value) => Number.isSafeInteger(value) && value >= 0);
  if (!valid || whole === 0) throw new Error('Invalid refund allocation');
  const divisor = BigInt(whole);
  return Number((BigInt(amount) * BigInt(share) + divisor / 2n) / divisor);
}

import { groupedBy } from './groupedBy';
import { keptWith } from './keptWith';
import type { Budget, Transaction, TransactionSplit } from './records';
import { recordsOfUtcMonth } from './recordsOfMonth';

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
  const splitsOf = splitsByTransaction(splits);
  /** The pocket's part of a transaction that has splits. */
  const splitShare = ({ id }: Transaction): number | undefined =>
    splitsOf
      .get(id)
      ?.reduce((sum, { categoryId, amount }) => (categoryId === budget.categoryId ? sum + amount : sum), 0);
  const expenseShare = (expense: Transaction): number =>
    splitShare(expense) ?? (expense.categoryId === budget.categoryId ? expense.amount : 0);
  const refundShare = (refund: Transaction): number => {
    const own = splitShare(refund);
    if (own !== undefined) return own;
    const { refundOfTransactionId } = refund;
    const expense = refundOfTransactionId ? expensesById(transactions).get(refundOfTransactionId) : undefined;
    return expense ? proportion(refund.amount, expenseShare(expense), expense.amount) : 0;
  };

  let spent = 0;
  for (const transaction of recordsOfUtcMonth(transactions, month)) {
    if (transaction.deletedAt) continue;
    if (transaction.kind === 'expense') spent += expenseShare(transaction);
    else if (transaction.kind === 'refund') spent -= refundShare(transaction);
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

// Pockets and categories are counted one by one, each from the same lists.

const splitsByTransaction = keptWith((splits: TransactionSplit[]) =>
  groupedBy(
    splits.filter(({ deletedAt }) => !deletedAt),
    ({ transactionId }) => transactionId,
  ),
);

const expensesById = keptWith(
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

import { utcMonth } from './months';
import type { Budget, Transaction, TransactionSplit } from './records';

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
  /** The pocket's part of each transaction that has splits. */
  const splitShares = new Map<string, number>();
  for (const { transactionId, categoryId, amount, deletedAt } of splits) {
    if (deletedAt) continue;
    const share = categoryId === budget.categoryId ? amount : 0;
    splitShares.set(transactionId, (splitShares.get(transactionId) ?? 0) + share);
  }
  const expenseShare = ({ id, categoryId, amount }: Transaction): number =>
    splitShares.get(id) ?? (categoryId === budget.categoryId ? amount : 0);

  let expenses: Map<string, Transaction> | undefined;
  const expenseOf = (refund: Transaction): Transaction | undefined => {
    expenses ??= new Map(
      transactions
        .filter((transaction) => !transaction.deletedAt && transaction.kind === 'expense')
        .map((expense) => [expense.id, expense]),
    );
    return refund.refundOfTransactionId ? expenses.get(refund.refundOfTransactionId) : undefined;
  };
  const refundShare = (refund: Transaction): number => {
    const own = splitShares.get(refund.id);
    if (own !== undefined) return own;
    const expense = expenseOf(refund);
    return expense ? proportion(refund.amount, expenseShare(expense), expense.amount) : 0;
  };

  let spent = 0;
  for (const transaction of transactions) {
    if (transaction.deletedAt || utcMonth(transaction.occurredAt) !== month) continue;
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

/** amount × share ÷ whole, exact, halves rounded up. */
function proportion(amount: number, share: number, whole: number): number {
  const valid = [amount, share, whole].every((value) => Number.isSafeInteger(value) && value >= 0);
  if (!valid || whole === 0) throw new Error('Invalid refund allocation');
  const divisor = BigInt(whole);
  return Number((BigInt(amount) * BigInt(share) + divisor / 2n) / divisor);
}

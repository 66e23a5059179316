import { groupBy } from './groupBy';
import { memoizeByObject } from './memoizeByObject';
import type { Budget, Transaction, TransactionSplit } from './records';
import { getTransactionsOfUtcMonth } from './transactionsOfMonth';

export interface BudgetOverview {
  limit: number;
  /** The expenses minus the refunds. This can be negative. */
  spent: number;
  remaining: number;
  /** How much of the limit is spent, in percent. */
  percent: number;
}

/** Calculates how much of a budget is spent in one month. */
export function budgetOverview(
  budget: Pick<Budget, 'defaultLimit'> & { categoryId: string | null },
  month: string,
  transactions: Transaction[],
  limitOverride?: number | null,
  splits: TransactionSplit[] = [],
): BudgetOverview {
  let spent = 0;
  for (const transaction of getTransactionsOfUtcMonth(transactions, month)) {
    if (transaction.deletedAt) continue;
    const { kind } = transaction;
    if (kind !== 'expense' && kind !== 'refund') continue;
    const categoryAmount = calculateAmountInCategory(transaction, budget.categoryId, transactions, splits);
    spent += kind === 'expense' ? categoryAmount : -categoryAmount;
  }

  const limit = limitOverride ?? budget.defaultLimit;
  return {
    limit,
    spent,
    remaining: limit - spent,
    // Adding 0 changes -0 to 0.
    percent: limit > 0 ? Math.round((spent / limit) * 100) + 0 : 0,
  };
}

/** Returns how much of a transaction's amount belongs to a category. `null` means "no category". */
export function calculateAmountInCategory(
  transaction: Transaction,
  categoryId: string | null,
  transactions: Transaction[],
  splits: TransactionSplit[],
): number {
  const { id, kind, amount, refundOfTransactionId } = transaction;
  const splitsOfTransaction = groupSplitsByTransaction(splits).get(id);
  if (splitsOfTransaction)
    return splitsOfTransaction.reduce(
      (sum, split) => (split.categoryId === categoryId ? sum + split.amount : sum),
      0,
    );
  if (kind !== 'refund') return transaction.categoryId === categoryId ? amount : 0;
  const expense = refundOfTransactionId
    ? getExpensesById(transactions).get(refundOfTransactionId)
    : undefined;
  if (!expense) return 0;
  return calculateProportionalAmount(
    amount,
    calculateAmountInCategory(expense, categoryId, transactions, splits),
    expense.amount,
  );
}

// The result is memoized, because all budgets need it.

const groupSplitsByTransaction = memoizeByObject((splits: TransactionSplit[]) =>
  groupBy(
    splits.filter(({ deletedAt }) => !deletedAt),
    ({ transactionId }) => transactionId,
  ),
);

export const getExpensesById = memoizeByObject(
  (transactions: Transaction[]) =>
    new Map(
      transactions
        .filter(({ deletedAt, kind }) => !deletedAt && kind === 'expense')
        .map((expense) => [expense.id, expense]),
    ),
);

/** Calculates `amount * part / total`. BigInt prevents errors with very large numbers. */
function calculateProportionalAmount(amount: number, part: number, total: number): number {
  const hasValidAmounts = [amount, part, total].every((value) => Number.isSafeInteger(value) && value >= 0);
  if (!hasValidAmounts || total === 0) throw new Error('Invalid refund allocation');
  const divisor = BigInt(total);
  return Number((BigInt(amount) * BigInt(part) + divisor / 2n) / divisor);
}

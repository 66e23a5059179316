import type { Transaction, TransactionSplit } from './records';
import { recordsOfUtcMonth } from './recordsOfMonth';

const batchSize = 25;

/**
 * The splits that a month's pockets are counted with: those of its expenses, and of its refunds together with the
 * expenses that they pay back, whenever those were.
 */
export async function loadBudgetSplits(
  transactions: Transaction[],
  month: string,
  fetchBatch: (transactionIds: string[]) => Promise<TransactionSplit[]>,
): Promise<TransactionSplit[]> {
  const expenses = new Set(transactions.filter(({ kind }) => kind === 'expense').map(({ id }) => id));
  const ids = new Set<string>();
  for (const { id, kind, refundOfTransactionId } of recordsOfUtcMonth(transactions, month)) {
    if (kind === 'expense') ids.add(id);
    if (kind === 'refund' && refundOfTransactionId && expenses.has(refundOfTransactionId)) {
      ids.add(id).add(refundOfTransactionId);
    }
  }

  const wanted = [...ids];
  const splits: TransactionSplit[] = [];
  for (let start = 0; start < wanted.length; start += batchSize) {
    splits.push(...(await fetchBatch(wanted.slice(start, start + batchSize))));
  }
  return splits;
}

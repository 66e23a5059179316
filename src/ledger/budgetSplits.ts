import type { Transaction, TransactionSplit } from './records';
import { recordsOfUtcMonth } from './recordsOfMonth';

const batchSize = 25;

/**
 * The entries whose splits a month's pockets are counted with: its expenses, and its refunds together with the expenses
 * that they pay back, whenever those were.
 */
export function entriesWithSplits(transactions: Transaction[], month: string): Transaction[] {
  const ofMonth = recordsOfUtcMonth(transactions, month);
  const paidBack = new Set(
    ofMonth.map(({ kind, refundOfTransactionId }) => kind === 'refund' && refundOfTransactionId),
  );
  const expenses = new Map(
    transactions
      .filter(({ id, kind }) => kind === 'expense' && paidBack.has(id))
      .map((entry) => [entry.id, entry]),
  );
  const entries = new Map<string, Transaction>();
  for (const entry of ofMonth) {
    if (entry.kind === 'expense') entries.set(entry.id, entry);
    const expense = entry.kind === 'refund' && expenses.get(entry.refundOfTransactionId ?? '');
    if (expense) entries.set(entry.id, entry).set(expense.id, expense);
  }
  return [...entries.values()];
}

/** The splits of those entries. */
export async function loadBudgetSplits(
  transactions: Transaction[],
  month: string,
  fetchBatch: (transactionIds: string[]) => Promise<TransactionSplit[]>,
): Promise<TransactionSplit[]> {
  const wanted = entriesWithSplits(transactions, month).map(({ id }) => id);
  const splits: TransactionSplit[] = [];
  for (let start = 0; start < wanted.length; start += batchSize) {
    splits.push(...(await fetchBatch(wanted.slice(start, start + batchSize))));
  }
  return splits;
}

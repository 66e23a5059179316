import { categoryShare, expensesById } from '@/src/ledger/budgetOverview';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';

/** An entry as a list shows it. */
export interface ListedEntry extends Transaction {
  /** Only a part of this amount belongs to the category that the list is about. */
  partOf?: number;
}

/** What belongs to a category, as its pocket counts it: whole entries, and the parts of those that were split. */
export function categoryParts(
  entries: Transaction[],
  categoryId: string,
  { transactions, splits }: { transactions: Transaction[]; splits: TransactionSplit[] },
): ListedEntry[] {
  return entries.flatMap((entry) => {
    const share = shareOrWhole(entry, categoryId, transactions, splits);
    if (share === entry.amount) return entry;
    return share > 0 ? { ...entry, categoryId, amount: share, partOf: entry.amount } : [];
  });
}

/** Entries with the expenses that they pay back: a refund is shared out as its purchase is. */
export function withPurchases(entries: Transaction[], transactions: Transaction[]): Transaction[] {
  const purchases = entries.flatMap(
    ({ refundOfTransactionId }) => expensesById(transactions).get(refundOfTransactionId ?? '') ?? [],
  );
  return [...new Set([...entries, ...purchases])];
}

/** A damaged record must not close the list in which it could be put right. */
function shareOrWhole(
  entry: Transaction,
  categoryId: string,
  ...records: [Transaction[], TransactionSplit[]]
) {
  try {
    return categoryShare(entry, categoryId, ...records);
  } catch {
    return entry.categoryId === categoryId ? entry.amount : 0;
  }
}

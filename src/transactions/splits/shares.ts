import { isAmount } from '@/src/ledger/money';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import type { TransactionSplitsRequest } from '@/src/ledger/writeRequests';
import { amountOf } from '../entry/entryRules';

/** What was typed for each category that has a row, by its id. */
export type Shares = Readonly<Record<string, string>>;

/** The stored parts; without any, the whole amount on the transaction's own category. */
export function startingShares(
  { categoryId, amount }: Transaction,
  stored: Pick<TransactionSplit, 'categoryId' | 'amount'>[],
): Shares {
  const parts = stored.length > 0 || !categoryId ? stored : [{ categoryId, amount }];
  return Object.fromEntries(parts.map((part) => [part.categoryId, String(part.amount)]));
}

export const withoutShare = (shares: Shares, categoryId: string): Shares =>
  Object.fromEntries(Object.entries(shares).filter(([id]) => id !== categoryId));

type Row = { id: string };

/** What is no amount adds nothing. */
export const totalOf = (rows: Row[], shares: Shares): number =>
  rows.reduce((sum, { id }) => sum + (amountOf(shares[id] ?? '') || 0), 0);

type Parts = TransactionSplitsRequest['splits'];

/** The parts to be saved. A row without an amount is none; null when some row holds what is no amount. */
export function partsOf(rows: Row[], shares: Shares): Parts | null {
  const parts = rows
    .filter(({ id }) => shares[id]?.trim())
    .map(({ id }) => ({ amount: amountOf(shares[id]!), categoryId: id }));
  return parts.every(({ amount }) => isAmount(amount)) ? parts : null;
}

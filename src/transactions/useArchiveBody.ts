import type { Transaction } from '@/src/ledger/records';
import { refunded } from '@/src/ledger/refunds';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useFigmaCopy, useTransactionCopy } from './transactionCopy';

/** What the person reads before an entry is archived, with what came back of it. */
export function useArchiveBody({ id, amount }: Transaction, currency?: string): string {
  const copy = useFigmaCopy();
  const { tx, money } = useTransactionCopy();
  const { transactions } = useTransactions();
  const back = refunded(id, transactions);
  const body = copy('archiveBody', { amount: money(amount, currency) });
  return back > 0 ? `${body} ${tx('archiveRefunds', { amount: money(back, currency) })}` : body;
}

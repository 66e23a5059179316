import { useCallback, useMemo, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import type { Transaction } from '@/src/ledger/records';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { updateFailed, whyNotWritten } from '../whyNotWritten';
import { catchAllIds, selectReviewInbox } from './reviewInbox';

/** The entries that need a look, and what settles them. */
export function useReviewInbox() {
  const { transactions, categories, update } = useTransactions();
  const { run } = useSingleAction();
  const [failure, setFailure] = useState<string | null>(null);
  /** Duplicates that are none, as the person says; until the screen closes. */
  const [kept, setKept] = useState<ReadonlySet<string>>(new Set());

  const catchAll = useMemo(() => catchAllIds(categories), [categories]);
  const inbox = useMemo(() => selectReviewInbox(transactions, catchAll), [transactions, catchAll]);
  const entries = useMemo(() => inbox.filter(({ item }) => !kept.has(item.id)), [inbox, kept]);

  const assign = useCallback(
    ({ id, version }: Transaction, categoryId: string) =>
      run('assign', async () => {
        setFailure(null);
        setFailure(await whyNotWritten(update(id, { expectedVersion: version, categoryId }), updateFailed));
      }),
    [run, update],
  );
  const keep = useCallback(({ id }: Transaction) => setKept((before) => new Set(before).add(id)), []);
  return { entries, catchAll, failure, assign, keep };
}

import { useCallback, useMemo, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import { utcMonth } from '@/src/ledger/months';
import type { Transaction } from '@/src/ledger/records';
import { useClosedMonths } from '@/src/planning/plan/closedMonths';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { updateFailed, whyNotWritten } from '../whyNotWritten';
import { catchAllIds, selectReviewInbox } from './reviewInbox';

/** The entries that need a look, and what settles them. In a closed month nothing can be settled any more. */
export function useReviewInbox() {
  const { transactions, categories, update } = useTransactions();
  const { run } = useSingleAction();
  const [failure, setFailure] = useState<{ id: string; problem: string } | null>(null);
  /** Duplicates that are none, as the person says; until the screen closes. */
  const [kept, setKept] = useState<ReadonlySet<string>>(new Set());

  const catchAll = useMemo(() => catchAllIds(categories), [categories]);
  const inbox = useMemo(() => selectReviewInbox(transactions, catchAll), [transactions, catchAll]);
  const months = useMemo(() => [...new Set(inbox.map(({ item }) => utcMonth(item.occurredAt)))], [inbox]);
  const closed = useClosedMonths(months);
  const entries = useMemo(
    () => inbox.filter(({ item }) => !kept.has(item.id) && !closed.has(utcMonth(item.occurredAt))),
    [inbox, kept, closed],
  );

  const assign = useCallback(
    ({ id, version }: Transaction, categoryId: string) =>
      run('assign', async () => {
        setFailure(null);
        const change = update(id, { expectedVersion: version, categoryId });
        const problem = await whyNotWritten(change, updateFailed);
        setFailure(problem ? { id, problem } : null);
      }),
    [run, update],
  );
  const keep = useCallback(({ id }: Transaction) => setKept((before) => new Set(before).add(id)), []);
  return { entries, catchAll, failure, assign, keep };
}

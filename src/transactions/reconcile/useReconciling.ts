import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useIsOpen } from '@/src/design/useIsOpen';
import { useSingleAction } from '@/src/design/useSingleAction';
import type { ReconciliationResult } from '@/src/i18n/reconciliationNotice';
import { encodeReconciliationRequest, type ReconciliationRequest } from '@/src/ledger/reconciliation';
import { useAuth } from '@/src/session/useAuth';
import { useOwner } from '@/src/session/useOwner';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { useSync } from '@/src/sync/SyncProvider';
import type { RefreshOptions } from '@/src/sync/useServerLoad';
import { useTransactionHistory } from '@/src/sync/useTransactionHistory';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { bookOnDevice, bookOnServer } from './deliverReconciliation';
import { type JournalRow, reconciliationJournal } from './reconciliationJournal';
import { isUpToDate, loadAgain, type ReconciliationNews, sendReconciliation } from './sendReconciliation';

/** A text of the room, or what came of a reconciliation. */
export type ReconcileMessage =
  'invalidStatement' | 'reasonRequired' | 'unconfirmed' | 'refused' | ReconciliationResult;

/** Sends reconciliations, and keeps those of which nobody knows whether they were booked. */
export function useReconciling({ onBooked }: { onBooked: () => void }) {
  const owner = useOwner() ?? '';
  const { session, localMode } = useAuth();
  const { commit } = useGuestFinance();
  const wallets = useAccounts();
  const history = useTransactionHistory();
  const sync = useSync();
  const { flush } = sync;
  const { document: unconfirmed, failed: unreadable } = useOwnerDocument(reconciliationJournal.rows, owner);
  const { busy, run } = useSingleAction<'send' | 'reload'>();
  const isOpen = useIsOpen();
  const [message, setMessage] = useState<ReconcileMessage | null>(null);

  const loadLists = (options?: RefreshOptions) => loadAgain([history, wallets], options);
  const reload = () => run('reload', loadLists);

  // What an earlier request has booked must be on the lists before another one makes up for the same difference.
  const begin = useEffectEvent(() => {
    if (unconfirmed?.length) void reload();
  });
  const ready = unconfirmed !== null;
  useEffect(() => {
    if (ready) begin();
  }, [ready]);

  // The server can't tick off what it has not been told of.
  const sendChanges = useCallback(() => flush().catch(() => {}), [flush]);
  useEffect(() => {
    void sendChanges();
  }, [sendChanges]);

  const book = async (id: string, request: ReconciliationRequest) => {
    const outcome = await (localMode
      ? bookOnDevice(commit, id, request)
      : bookOnServer(session, id, request));
    if (outcome !== 'refused') onBooked();
    return outcome;
  };

  const tell = (news: ReconciliationNews, { accountId }: ReconciliationRequest) => {
    const currency = wallets.accounts.find(({ id }) => id === accountId)?.currencyCode;
    setMessage(typeof news === 'string' ? news : { ...news, currency, local: localMode });
  };

  const attempt = (payload: string, savedId?: string) =>
    run('send', async () => {
      setMessage(null);
      await sendReconciliation({ owner, book, loadLists, isOpen, tell }, payload, savedId);
    });

  return {
    /** Requests whose answer was lost, oldest first; null until they were read. */
    unconfirmed,
    unreadable,
    busy,
    message,
    setMessage,
    /** Loads the lists anew. */
    reload,
    /** Changes wait to be sent: the server would not know all that is ticked. */
    waiting: sync.pendingCount > 0,
    sendChanges,
    /** Whether what the person sees can be compared with a statement. */
    upToDate: unconfirmed !== null && isUpToDate(history, sync),
    send: (request: ReconciliationRequest) => attempt(encodeReconciliationRequest(request)),
    /** Sends the very same request again. */
    retry: ({ payload, id }: JournalRow) => attempt(payload, id),
  };
}

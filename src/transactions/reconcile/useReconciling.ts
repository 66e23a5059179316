import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useIsOpen } from '@/src/design/useIsOpen';
import { useSingleAction } from '@/src/design/useSingleAction';
import type { ReconciliationResult } from '@/src/i18n/reconciliationNotice';
import {
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  type ReconciliationRequest,
  runReconciliationAttempt,
} from '@/src/ledger/reconciliation';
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

/** A text of the room, or what came of a reconciliation. */
export type ReconcileMessage =
  'invalidStatement' | 'reasonRequired' | 'unconfirmed' | 'refused' | ReconciliationResult;

/** Sends reconciliations, and keeps those of which nobody knows whether they were booked. */
export function useReconciling({ onBooked }: { onBooked: () => void }) {
  const owner = useOwner() ?? '';
  const { session, localMode } = useAuth();
  const { commit } = useGuestFinance();
  const { accounts, refresh: refreshAccounts } = useAccounts();
  const { refresh: refreshTransactions } = useTransactionHistory();
  const { pendingCount, flush } = useSync();
  const { document: unconfirmed, failed: unreadable } = useOwnerDocument(reconciliationJournal.rows, owner);
  const { busy, run } = useSingleAction<'send' | 'reload'>();
  const isOpen = useIsOpen();
  const [message, setMessage] = useState<ReconcileMessage | null>(null);

  const loadLists = (options?: RefreshOptions) =>
    Promise.all([refreshTransactions(options), refreshAccounts(options)]);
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

  /** One that was never booked must not be so after this one: the difference would count twice. */
  const letGoOfEarlier = async (payload: string, { accountId }: ReconciliationRequest) => {
    for (const row of await reconciliationJournal.list(owner)) {
      const sameWallet = decodeReconciliationRequest(row.payload)?.accountId === accountId;
      if (sameWallet && row.payload !== payload) {
        await reconciliationJournal.complete(owner, row.payload, row.id);
      }
    }
  };

  const attempt = async (request: ReconciliationRequest, payload: string, savedId?: string) => {
    setMessage(null);
    try {
      await letGoOfEarlier(payload, request);
      const id = await reconciliationJournal.reserve(owner, payload, savedId);
      // Somebody else may be signed in by now.
      if (!isOpen()) return;
      const { result, refreshFailed } = await runReconciliationAttempt(
        async () => {
          const outcome = await (localMode
            ? bookOnDevice(commit, id, request)
            : bookOnServer(session, id, request));
          await reconciliationJournal.complete(owner, payload, id).catch(() => {});
          if (outcome !== 'refused') onBooked();
          return outcome;
        },
        () => loadLists({ throwOnError: true }),
      );
      const currency = accounts.find((wallet) => wallet.id === request.accountId)?.currencyCode;
      setMessage(
        result === 'refused' ? result : { difference: result, currency, local: localMode, refreshFailed },
      );
    } catch {
      setMessage('unconfirmed');
      await loadLists();
    }
  };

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
    waiting: pendingCount > 0,
    sendChanges,
    send: (request: ReconciliationRequest) =>
      run('send', () => attempt(request, encodeReconciliationRequest(request))),
    /** Sends the very same request again. */
    retry: ({ payload, id }: JournalRow) =>
      run('send', async () => {
        const request = decodeReconciliationRequest(payload);
        if (request) await attempt(request, payload, id);
      }),
  };
}

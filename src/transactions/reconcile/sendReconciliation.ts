import {
  decodeReconciliationRequest,
  type ReconciliationRequest,
  runReconciliationAttempt,
} from '@/src/ledger/reconciliation';
import type { SyncState } from '@/src/sync/syncLoop';
import type { Loadable, RefreshOptions } from '@/src/sync/useServerLoad';
import type { Outcome } from './deliverReconciliation';
import { reconciliationJournal } from './reconciliationJournal';

/** What is to be told of a request: nobody knows what became of it, it was refused, or this was booked. */
export type ReconciliationNews = 'unconfirmed' | 'refused' | { difference: number; refreshFailed: boolean };

interface Sender {
  owner: string;
  book(id: string, request: ReconciliationRequest): Promise<Outcome>;
  loadLists(options?: RefreshOptions): Promise<unknown>;
  /** Somebody else may be signed in by now. */
  isOpen(): boolean;
  tell(news: ReconciliationNews, request: ReconciliationRequest): void;
}

/**
 * Whether the lists hold what the server does. Until then an adjustment that was booked already may be missing on them,
 * and the server can't tick off what it has not been told of.
 */
export const isUpToDate = (
  { loading, error }: Pick<Loadable, 'loading' | 'error'>,
  { pendingCount }: Pick<SyncState, 'pendingCount'>,
): boolean => !loading && error === null && pendingCount === 0;

/** Loads lists anew. If one fails, the others still end first: until then what was booked may be missing on them. */
export async function loadAgain(lists: Pick<Loadable, 'refresh'>[], options?: RefreshOptions): Promise<void> {
  const ends = await Promise.allSettled(lists.map(({ refresh }) => refresh(options)));
  for (const end of ends) if (end.status === 'rejected') throw end.reason;
}

/**
 * Has a request booked once, however often it is sent. It goes out as its text has it, which is the same each time.
 * `savedId`: the one under which the journal holds it, when it is sent again.
 */
export async function sendReconciliation(
  { owner, book, loadLists, isOpen, tell }: Sender,
  payload: string,
  savedId?: string,
): Promise<void> {
  const request = decodeReconciliationRequest(payload);
  if (!request) return;
  try {
    await letGoOfEarlier(owner, payload, request);
    const id = await reconciliationJournal.reserve(owner, payload, savedId);
    if (!isOpen()) return;
    const { result, refreshFailed } = await runReconciliationAttempt(
      async () => {
        const outcome = await book(id, request);
        await reconciliationJournal.complete(owner, payload, id).catch(() => {});
        return outcome;
      },
      () => loadLists({ throwOnError: true }),
    );
    tell(result === 'refused' ? result : { difference: result, refreshFailed }, request);
  } catch {
    tell('unconfirmed', request);
    // What it may have booked all the same must be on the lists before another one makes up for the same difference.
    await loadLists();
  }
}

/** One that was never booked must not be so after this one: the difference would count twice. */
async function letGoOfEarlier(owner: string, payload: string, { accountId }: ReconciliationRequest) {
  for (const row of await reconciliationJournal.list(owner)) {
    const sameWallet = decodeReconciliationRequest(row.payload)?.accountId === accountId;
    if (sameWallet && row.payload !== payload) {
      await reconciliationJournal.complete(owner, row.payload, row.id);
    }
  }
}

import { atTheStart, replaced } from '@/src/ledger/recordLists';
import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import type { CachedCell } from './cachedCell';
import { OfflineQueuedError } from './queue/offlineQueuedError';
import { type Change, sendOrQueue, unavailable } from './queue/sendOrQueue';
import type { TransactionWrites } from './transactionWrites';

/** Transfers, refunds and splits of a signed-in person. What waits in the queue shows once the server has it. */
export function serverTransactions(
  session: AuthSession | null,
  cell: CachedCell<Transaction[]>,
): Omit<TransactionWrites, 'create'> {
  const send = async <Reply>(change: Change): Promise<Reply> => {
    const reply = await sendOrQueue(session, change);
    if (!reply) throw new OfflineQueuedError(change.kind);
    return reply as Reply;
  };
  const add = async (change: Change): Promise<Transaction> => {
    const { transaction } = await send<{ transaction: Transaction }>(change);
    cell.change((list) => atTheStart(list, transaction));
    return transaction;
  };

  return {
    createTransfer: (request) => add({ kind: 'transaction.transfer', entityKey: null, payload: { request } }),

    createRefund: (id, request) =>
      add({ kind: 'transaction.refund', entityKey: null, payload: { id, request } }),

    async getSplits(id) {
      if (!session || !tandryApi) throw unavailable();
      const token = session.access_token;
      return (await tandryApi.listTransactionSplits<{ splits: TransactionSplit[] }>(token, id)).splits;
    },

    async setSplits(id, request) {
      const { transaction, splits } = await send<{ transaction: Transaction; splits: TransactionSplit[] }>({
        kind: 'transaction.splits',
        entityKey: `transaction:${id}`,
        payload: { id, request },
      });
      cell.change((list) => replaced(list, transaction));
      return splits;
    },
  };
}

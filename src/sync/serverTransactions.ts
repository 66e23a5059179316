import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import { randomUuid } from '@/src/platform/sealing';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import { createOptimisticRefund, createOptimisticTransfer } from './optimisticRecords';
import { currentId } from './queue/currentId';
import { heldQueue } from './queue/heldQueue';
import { unavailable } from './queue/sendOrQueue';
import type { RecordList } from './recordList';
import { creating, sendNow } from './serverWrites';
import type { TransactionWrites } from './transactionWrites';
import { waitingSplits } from './waitingSplits';

/** Transfers, refunds and splits of a signed-in person. */
export function serverTransactions(
  session: AuthSession | null,
  list: RecordList<Transaction>,
): Omit<TransactionWrites, 'create'> {
  const add = async (change: Parameters<typeof creating>[0], made: Transaction | undefined) => {
    const { transaction } = await sendNow(session, creating(change, list, made));
    return transaction as Transaction;
  };
  const now = () => new Date().toISOString();

  return {
    createTransfer: (request) =>
      add(
        { kind: 'transaction.transfer', payload: { request } },
        createOptimisticTransfer(request, randomUuid(), now()),
      ),

    createRefund(id, request) {
      const found = list.read().records.find((transaction) => transaction.id === currentId(id));
      if (!found) return add({ kind: 'transaction.refund', payload: { id, request } }, undefined);
      // While it waits it shows as what it is, whatever becomes of the expense on another phone.
      const expense = { id, title: found.title, accountId: found.accountId, categoryId: found.categoryId };
      return add(
        { kind: 'transaction.refund', payload: { id, request, expense } },
        createOptimisticRefund(expense, request, randomUuid(), now()),
      );
    },

    async getSplits(id) {
      if (!session || !tandryApi) throw unavailable();
      const current = currentId(id);
      const waiting = waitingSplits(heldQueue(session.user.id).snapshot() ?? []).get(current);
      if (waiting) return waiting;
      const reply = await tandryApi.listTransactionSplits<{ splits: TransactionSplit[] }>(
        session.access_token,
        current,
      );
      return reply.splits;
    },

    async setSplits(id, request) {
      const reply = await sendNow(session, { kind: 'transaction.splits', payload: { id, request } });
      return reply.splits as TransactionSplit[];
    },
  };
}

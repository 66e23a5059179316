import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import { refundsOf } from '@/src/ledger/refunds';
import { randomUuid } from '@/src/platform/sealing';
import { tandryApi } from '@/src/session/tandryApi';
import type { AuthSession } from '@/src/session/useAuth';
import { checkEditedTransaction } from './editedTransaction';
import { createOptimisticRefund, createOptimisticTransfer } from './optimisticRecords';
import { currentId } from './queue/currentId';
import { isRefusal } from './queue/flushQueue';
import { heldQueue } from './queue/heldQueue';
import { type Change, isSilent, unavailable } from './queue/sendOrQueue';
import type { RecordList } from './recordList';
import { creating, sendNow } from './serverWrites';
import type { TransactionRecordWrites, TransactionWrites } from './transactionWrites';
import { waitingSplits } from './waitingSplits';

/** Transfers, refunds and splits of a signed-in person, and what edits and archives have to do with them. */
export function serverTransactions(
  session: AuthSession | null,
  list: RecordList<Transaction>,
  { update }: Pick<TransactionRecordWrites, 'update'>,
): Omit<TransactionWrites, 'create'> & Pick<TransactionRecordWrites, 'update' | 'archive'> {
  const add = async (change: Parameters<typeof creating>[0], made: Transaction | undefined) => {
    const { transaction } = await sendNow(session, creating(change, list, made));
    return transaction as Transaction;
  };
  const now = () => new Date().toISOString();

  const waitingFor = (id: string) =>
    waitingSplits(heldQueue(session?.user.id ?? '').snapshot() ?? []).get(currentId(id));

  async function getSplits(id: string): Promise<TransactionSplit[]> {
    if (!session || !tandryApi) throw unavailable();
    const waiting = waitingFor(id);
    if (waiting) return waiting;
    const reply = await tandryApi.listTransactionSplits<{ splits: TransactionSplit[] }>(
      session.access_token,
      currentId(id),
    );
    return reply.splits;
  }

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

    async update(id, request) {
      const { records } = list.read();
      const found = records.find((transaction) => transaction.id === currentId(id));
      if (!found) return update(id, request);
      const edited = { ...found, ...request };
      const moves = edited.categoryId !== found.categoryId;
      if (!moves && edited.amount === found.amount) return update(id, request);
      const check = (transactions: Transaction[], splits: TransactionSplit[]) =>
        checkEditedTransaction({ transactions, splits: { [found.id]: splits } }, edited);
      // The server would let the entry move without its parts.
      const asked = moves && !isSilent() ? await getSplits(id).catch(() => null) : null;
      check(records, asked ?? waitingFor(id) ?? []);
      try {
        return await update(id, request);
      } catch (failure) {
        // The server doesn't say what stands in the way.
        check([], isRefusal(failure) ? await getSplits(id).catch(() => []) : []);
        throw failure;
      }
    },

    async archive(id, expectedVersion) {
      const expenseId = currentId(id);
      // What came back of an expense goes before it: if that fails, no money is left without it.
      const refunds = refundsOf(expenseId, list.read().records).map((refund) =>
        archiving({ id: refund.id, expectedVersion: refund.version, expenseId }),
      );
      await sendNow(session, ...refunds, archiving({ id, expectedVersion }));
    },

    getSplits,

    async setSplits(id, request) {
      const reply = await sendNow(session, { kind: 'transaction.splits', payload: { id, request } });
      return reply.splits as TransactionSplit[];
    },
  };
}

const archiving = (payload: Change['payload']): Change => ({ kind: 'transaction.archive', payload });

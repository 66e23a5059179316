import type { Transaction, TransactionSplit } from '@/src/ledger/records';
import type { TransactionSplitsRequest } from '@/src/ledger/writeRequests';
import { newRecord } from './collectionRules';
import { currentId } from './queue/currentId';
import type { QueuedMutation } from './queue/queuedMutation';
import { makesRecord } from './queue/queuedMutation';

/**
 * What the server has told of the parts of a transaction. Whoever changes them makes a new version of it: they are good for
 * as long as the record is.
 */
export const toldSplits = new WeakMap<Transaction, TransactionSplit[]>();

/** The parts that wait to be sent, by their transaction. One that the server doesn't have yet has none but these. */
export function waitingSplits(queue: QueuedMutation[]): Map<string, TransactionSplit[]> {
  const waiting = new Map<string, TransactionSplit[]>();
  for (const { id, kind, payload, createdAt } of queue) {
    if (makesRecord(kind)) waiting.set(String(payload.clientEntityId), []);
    if (kind !== 'transaction.splits') continue;
    const transactionId = currentId(String(payload.id));
    const { splits } = payload.request as TransactionSplitsRequest;
    const made = splits.map(({ categoryId, amount }, index) => ({
      id: `${id}-${index}`,
      transactionId,
      categoryId: currentId(categoryId),
      amount,
      ...newRecord(createdAt),
    }));
    waiting.set(transactionId, made);
  }
  return waiting;
}

/** The transactions of which the server can tell something. */
export function withoutWaiting(transactions: Transaction[], queue: QueuedMutation[]): Transaction[] {
  const waiting = new Set(queue.map(({ payload }) => payload.clientEntityId));
  const isWaiting = ({ id }: Transaction) => waiting.has(id);
  return transactions.some(isWaiting) ? transactions.filter((one) => !isWaiting(one)) : transactions;
}

import { atTheEnd, atTheStart } from '@/src/ledger/recordLists';
import type { Account, Transaction } from '@/src/ledger/records';
import type {
  AccountCreateRequest,
  RefundRequest,
  TransactionCreateRequest,
  TransferRequest,
} from '@/src/ledger/writeRequests';
import { newRecord } from './collectionRules';
import type { QueuedMutation } from './queue/queuedMutation';

/*
 * A record that was made offline stands in its list under an id of the device's own, until the server's record comes.
 */

export function createOptimisticAccount(
  { name, kind, currencyCode, openingBalance }: AccountCreateRequest,
  id: string,
  createdAt: string,
): Account {
  return { id, name, kind, currencyCode, openingBalance, archived: false, ...newRecord(createdAt) };
}

export function createOptimisticTransaction(
  request: TransactionCreateRequest,
  id: string,
  createdAt: string,
): Transaction {
  const { title, amount, kind, accountId, categoryId = null, occurredAt, note = '' } = request;
  return {
    id,
    title,
    amount,
    kind,
    accountId,
    destinationAccountId: null,
    categoryId,
    occurredAt,
    note,
    refundOfTransactionId: null,
    ...newRecord(createdAt),
  };
}

export function createOptimisticTransfer(
  { sourceAccountId, destinationAccountId, ...request }: TransferRequest,
  id: string,
  createdAt: string,
): Transaction {
  const sent = { ...request, kind: 'expense', accountId: sourceAccountId } as const;
  return { ...createOptimisticTransaction(sent, id, createdAt), kind: 'transfer', destinationAccountId };
}

export type RefundedExpense = Pick<Transaction, 'id' | 'title' | 'accountId' | 'categoryId'>;

export function createOptimisticRefund(
  { id: expenseId, title, accountId, categoryId }: RefundedExpense,
  request: RefundRequest,
  id: string,
  createdAt: string,
): Transaction {
  const paidBack = {
    ...request,
    kind: 'income',
    title: `Hoàn tiền: ${title}`,
    accountId,
    categoryId,
  } as const;
  return {
    ...createOptimisticTransaction(paidBack, id, createdAt),
    kind: 'refund',
    refundOfTransactionId: expenseId,
  };
}

/** A list together with the wallets that wait in the queue, which come last. */
export const restorePendingAccounts = (cached: Account[], pending: QueuedMutation[]): Account[] =>
  atTheEnd(cached, ...pendingCreates(pending, 'account.create', createOptimisticAccount));

/** A list together with the transactions that wait in the queue, which come first. */
export function restorePendingTransactions(cached: Transaction[], pending: QueuedMutation[]): Transaction[] {
  const made = pending.flatMap((mutation) => {
    const { expense } = mutation.payload as { expense?: RefundedExpense };
    return [
      ...pendingCreates([mutation], 'transaction.create', createOptimisticTransaction),
      ...pendingCreates([mutation], 'transaction.transfer', createOptimisticTransfer),
      ...(expense
        ? pendingCreates([mutation], 'transaction.refund', createOptimisticRefund.bind(null, expense))
        : []),
    ];
  });
  return atTheStart(cached, ...made);
}

/** The records that the queue's creates of one kind will make. A create that is not complete makes none. */
export function pendingCreates<Request, Item>(
  pending: QueuedMutation[],
  kind: string,
  create: (request: Request, id: string, createdAt: string) => Item,
): Item[] {
  return pending.flatMap((mutation) => {
    const { request, clientEntityId } = mutation.payload;
    const complete =
      mutation.kind === kind &&
      typeof clientEntityId === 'string' &&
      typeof request === 'object' &&
      request !== null &&
      !Array.isArray(request);
    return complete ? [create(request as Request, clientEntityId, mutation.createdAt)] : [];
  });
}

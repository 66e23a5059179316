import { appendRecords, prependRecords } from '@/src/ledger/recordLists';
import type { Account, Transaction } from '@/src/ledger/records';
import type {
  AccountCreateRequest,
  RefundRequest,
  TransactionCreateRequest,
  TransferRequest,
} from '@/src/ledger/writeRequests';
import { createNewRecordFields } from './collectionRules';
import type { QueuedMutation } from './queue/queuedMutation';

/* Creates the wallet that the list shows until the server has created it. */

export function createOptimisticAccount(
  { name, kind, currencyCode, openingBalance }: AccountCreateRequest,
  id: string,
  createdAt: string,
): Account {
  return {
    id,
    name,
    kind,
    currencyCode,
    openingBalance,
    archived: false,
    ...createNewRecordFields(createdAt),
  };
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
    ...createNewRecordFields(createdAt),
  };
}

export function createOptimisticTransfer(
  { sourceAccountId, destinationAccountId, ...request }: TransferRequest,
  id: string,
  createdAt: string,
): Transaction {
  const expenseRequest = { ...request, kind: 'expense', accountId: sourceAccountId } as const;
  return {
    ...createOptimisticTransaction(expenseRequest, id, createdAt),
    kind: 'transfer',
    destinationAccountId,
  };
}

export type RefundedExpense = Pick<Transaction, 'id' | 'title' | 'accountId' | 'categoryId'>;

export function createOptimisticRefund(
  { id: expenseId, title, accountId, categoryId }: RefundedExpense,
  request: RefundRequest,
  id: string,
  createdAt: string,
): Transaction {
  const incomeRequest = {
    ...request,
    kind: 'income',
    title: `Hoàn tiền: ${title}`,
    accountId,
    categoryId,
  } as const;
  return {
    ...createOptimisticTransaction(incomeRequest, id, createdAt),
    kind: 'refund',
    refundOfTransactionId: expenseId,
  };
}

/** Adds wallets that were created offline to the end of the list. */
export const restorePendingAccounts = (cached: Account[], pending: QueuedMutation[]): Account[] =>
  appendRecords(cached, ...createPendingRecordsOfKind(pending, 'account.create', createOptimisticAccount));

/** Adds transactions that were created offline to the start of the list. */
export function restorePendingTransactions(cached: Transaction[], pending: QueuedMutation[]): Transaction[] {
  const pendingTransactions = pending.flatMap((mutation) => {
    const { expense } = mutation.payload as { expense?: RefundedExpense };
    return [
      ...createPendingRecordsOfKind([mutation], 'transaction.create', createOptimisticTransaction),
      ...createPendingRecordsOfKind([mutation], 'transaction.transfer', createOptimisticTransfer),
      ...(expense
        ? createPendingRecordsOfKind(
            [mutation],
            'transaction.refund',
            createOptimisticRefund.bind(null, expense),
          )
        : []),
    ];
  });
  return prependRecords(cached, ...pendingTransactions);
}

/** Returns the new records of all pending changes of one kind, such as "account.create". */
export function createPendingRecordsOfKind<Request, Item>(
  pending: QueuedMutation[],
  kind: string,
  create: (request: Request, id: string, createdAt: string) => Item,
): Item[] {
  return pending.flatMap((mutation) => {
    const { request, clientEntityId } = mutation.payload;
    const isValidCreate =
      mutation.kind === kind &&
      typeof clientEntityId === 'string' &&
      typeof request === 'object' &&
      request !== null &&
      !Array.isArray(request);
    return isValidCreate ? [create(request as Request, clientEntityId, mutation.createdAt)] : [];
  });
}

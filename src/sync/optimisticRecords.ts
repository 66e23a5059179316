import type { Account, Transaction } from '@/src/ledger/records';
import type { AccountCreateRequest, TransactionCreateRequest } from '@/src/ledger/writeRequests';
import type { QueuedMutation } from './queue/mutationQueue';

/*
 * A wallet or transaction that was made offline stands in its list under an id of the device's own, until the server's
 * record comes.
 */

export function createOptimisticAccount(
  request: AccountCreateRequest,
  id: string,
  createdAt: string,
): Account {
  const { name, kind, currencyCode, openingBalance } = request;
  return {
    id,
    name,
    kind,
    currencyCode,
    openingBalance,
    archived: false,
    version: 1,
    createdAt,
    updatedAt: createdAt,
    deletedAt: null,
  };
}

export function createOptimisticTransaction(
  request: TransactionCreateRequest,
  id: string,
  createdAt: string,
): Transaction {
  const { title, amount, kind, accountId, categoryId, occurredAt, note } = request;
  return {
    id,
    title,
    amount,
    kind,
    accountId,
    destinationAccountId: null,
    categoryId: categoryId ?? null,
    occurredAt,
    note: note ?? '',
    refundOfTransactionId: null,
    version: 1,
    createdAt,
    updatedAt: createdAt,
    deletedAt: null,
  };
}

/** A cached list together with the wallets that wait in the queue, which come last. */
export function restorePendingAccounts(cached: Account[], pending: QueuedMutation[]): Account[] {
  const restored = pendingCreates(pending, 'account.create', createOptimisticAccount);
  return [...without(cached, restored), ...restored];
}

/** A cached list together with the transactions that wait in the queue, which come first. */
export function restorePendingTransactions(cached: Transaction[], pending: QueuedMutation[]): Transaction[] {
  const restored = pendingCreates(pending, 'transaction.create', createOptimisticTransaction);
  return [...restored, ...without(cached, restored)];
}

function pendingCreates<Request, Item>(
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

function without<Item extends { id: string }>(records: Item[], others: Item[]): Item[] {
  const ids = new Set(others.map(({ id }) => id));
  return records.filter(({ id }) => !ids.has(id));
}

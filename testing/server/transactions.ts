/*
 * Serves the routes that list, create, change and delete transactions, along with their refunds
 * and splits. Requests are read with `readFields`, checked against related rows, and then written
 * through `addTransaction` or `changeTransaction`, which put `rejectClosedMonth` in front of each
 * write. Splits are rows of their own, and their sum must equal the amount of their transaction,
 * so both `updateTransaction` and `setSplits` check it. Some checks run after a write and count on
 * the caller to undo it when they throw.
 */
import type { Transaction } from '@/src/ledger/records';
import { getRefundableAmount, getRefundedAmount } from '@/src/ledger/refunds';
import {
  isId,
  isListOf,
  isNonBlankText,
  isNullOr,
  isOneOf,
  isTextUpTo,
  isUtcTime,
  isValidAmount,
  isVersion,
  readFields,
} from './fields';
import { rejectClosedMonth } from './planning';
import {
  addRecord,
  archiveRecord,
  findRecord,
  getAttemptId,
  getUndeletedRecords,
  runOnce,
  updateRecord,
  withoutUserId,
} from './records';
import { RequestError, type Route, type Routes, type ServerCall } from './routing';
import type { Rows } from './tables';

type Row = Rows['transactions'];

/**
 * Serves as both the upper limit and the default when the query has no `limit`.
 */
const MAX_PAGE_SIZE = 100;
const createReply = (row: Row) => ({ transaction: withoutUserId(row) });

/**
 * Spread this first when building a row, so that the request's fields override it.
 */
const defaultFields = { categoryId: null, destinationAccountId: null, refundOfTransactionId: null, note: '' };

/** Sorts transactions by time, the newest first. If the time is the same, sorts them by id. */
const compareNewestFirst = (a: Row, b: Row) =>
  a.occurredAt === b.occurredAt ? (a.id < b.id ? 1 : -1) : a.occurredAt < b.occurredAt ? 1 : -1;

/**
 * `from` and `to` are inclusive and compare as text, which follows time order only while both
 * sides use the same UTC format. `wallet` matches either side of a transfer.
 */
const matchersByFilterName: Record<string, (row: Transaction, value: string) => boolean> = {
  from: ({ occurredAt }, from) => occurredAt >= from,
  to: ({ occurredAt }, to) => occurredAt <= to,
  kind: ({ kind }, kindFilter) => kind === kindFilter,
  wallet: ({ accountId, destinationAccountId }, wallet) => [accountId, destinationAccountId].includes(wallet),
  category: ({ categoryId }, category) => categoryId === category,
  ids: ({ id }, transactionIds) => transactionIds.split(',').includes(id),
};

const listTransactions: Route = (call) => {
  const { query } = call;
  // Filters missing from the query are dropped, and the rest must all match. With none left, every
  // undeleted transaction is listed.
  const activeFilters = Object.entries(matchersByFilterName).filter(([name]) => query.has(name));
  const rows = getUndeletedRecords(call, 'transactions')
    .filter((row) => activeFilters.every(([name, matches]) => matches(row, query.get(name)!)))
    .sort(compareNewestFirst);
  const offset = Number(query.get('offset') ?? 0);
  // With 230 matches, `offset=200&limit=500` gives a page size of 100 and returns the last 30
  // rows. `count` would still be 230, because it is taken before slicing.
  const pageSize = Math.min(MAX_PAGE_SIZE, Number(query.get('limit') ?? MAX_PAGE_SIZE));
  return {
    transactions: rows.slice(offset, offset + pageSize).map(withoutUserId),
    ...(query.get('count') === 'exact' && { count: rows.length }),
  };
};

/** Throws if the wallet or category of a transaction doesn't exist. */
function checkReferences(call: ServerCall, { accountId, categoryId }: Partial<Row>, before?: Row) {
  // An id that hasn't changed isn't looked up again, so a transaction stays editable even if its
  // old wallet can no longer be found.
  if (accountId && accountId !== before?.accountId) findRecord(call, 'wallets', accountId, 422);
  if (categoryId && categoryId !== before?.categoryId) findRecord(call, 'categories', categoryId, 422);
}

function addTransaction(call: ServerCall, fields: Parameters<typeof addRecord<'transactions'>>[2]): Row {
  rejectClosedMonth(call, fields);
  return addRecord(call, 'transactions', fields);
}

function changeTransaction(call: ServerCall, row: Row, expectedVersion: number, fields: Partial<Row>): Row {
  // Checks the stored row and then the merged one, because a new `occurredAt` can move the
  // transaction out of one month and into another.
  rejectClosedMonth(call, row);
  rejectClosedMonth(call, { ...row, ...fields });
  return updateRecord(call, 'transactions', row, expectedVersion, fields);
}

const createTransaction: Route = (call) => {
  const input = readFields(
    call.body,
    {
      title: isNonBlankText(),
      amount: isValidAmount,
      kind: isOneOf('expense', 'income'),
      accountId: isId,
      occurredAt: isUtcTime,
    },
    { categoryId: isNullOr(isId), note: isTextUpTo(2000) },
  );
  checkReferences(call, input);
  return createReply(addTransaction(call, { ...defaultFields, ...input }));
};

const createTransfer: Route = (call) => {
  // The source wallet is taken out of `input` because the row stores it as `accountId`.
  const { sourceAccountId, destinationAccountId, ...input } = readFields(
    call.body,
    {
      title: isNonBlankText(),
      amount: isValidAmount,
      sourceAccountId: isId,
      destinationAccountId: isId,
      occurredAt: isUtcTime,
    },
    { note: isTextUpTo(2000) },
  );
  const sourceWallet = findRecord(call, 'wallets', sourceAccountId, 422);
  const destinationWallet = findRecord(call, 'wallets', destinationAccountId, 422);
  // A transfer is one row with a single `amount` for both wallets, so their currencies must match.
  if (sourceWallet === destinationWallet || sourceWallet.currencyCode !== destinationWallet.currencyCode) {
    throw new RequestError(422, 'A transfer needs two wallets with the same currency');
  }
  const walletIds = { accountId: sourceWallet.id, destinationAccountId: destinationWallet.id };
  return createReply(addTransaction(call, { ...defaultFields, ...input, ...walletIds, kind: 'transfer' }));
};

const createRefund: Route = (call) => {
  const input = readFields(call.body, {
    amount: isValidAmount,
    note: isTextUpTo(2000),
    occurredAt: isUtcTime,
  });
  const expense = findRecord(call, 'transactions', call.params.id);
  // Only expenses can be refunded, so a refund can't be refunded itself. An amount equal to the
  // remainder is accepted.
  if (
    expense.kind !== 'expense' ||
    input.amount > getRefundableAmount(expense, getUndeletedRecords(call, 'transactions'))
  ) {
    throw new RequestError(422, 'The refund is larger than the remaining amount of the expense');
  }
  const { accountId, categoryId } = expense;
  // Spreading the text cuts it by code point, so the limit of 160 never splits a surrogate pair.
  // The prefix counts toward the limit.
  const title = [...`Hoàn tiền: ${expense.title}`].slice(0, 160).join('');
  // The wallet and category come from the expense, not from the request, and
  // `refundOfTransactionId` links the two rows.
  const referenceFields = { accountId, categoryId, refundOfTransactionId: expense.id };
  return createReply(
    addTransaction(call, { ...defaultFields, ...input, ...referenceFields, title, kind: 'refund' }),
  );
};

const updateTransaction: Route = (call) => {
  const row = findRecord(call, 'transactions', call.params.id);
  const { expectedVersion, ...input } = readFields(
    call.body,
    { expectedVersion: isVersion },
    {
      title: isNonBlankText(),
      amount: isValidAmount,
      accountId: isId,
      categoryId: isNullOr(isId),
      occurredAt: isUtcTime,
      note: isTextUpTo(2000),
    },
  );
  checkReferences(call, input, row);
  // The row is already stored when the checks below run, and the refund check reads the tables
  // again. If one throws, `Tables.atomically` has to undo the change.
  const updatedRow = changeTransaction(call, row, expectedVersion, input);
  // Splits of 30 and 70 block a change of the amount from 100 to 120. Edits that leave the amount
  // alone pass.
  checkSplitTotal(getSplits(call, [row.id]), updatedRow.amount);
  if (getRefundedAmount(row.id, getUndeletedRecords(call, 'transactions')) > updatedRow.amount) {
    throw new RequestError(422, 'The amount is smaller than its refunds');
  }
  return createReply(updatedRow);
};

const getSplits = (call: ServerCall, ids: string[]) =>
  getUndeletedRecords(call, 'transaction_splits').filter(({ transactionId }) => ids.includes(transactionId));

function checkSplitTotal(splits: { amount: number }[], transactionAmount: number) {
  const splitTotal = splits.reduce((sum, split) => sum + split.amount, 0);
  // No splits at all is valid, which is why the length is tested first; otherwise a sum of 0 would
  // fail for an unsplit transaction.
  if (splits.length && splitTotal !== transactionAmount)
    throw new RequestError(422, 'The sum of the splits must equal the amount');
}

const isSplit = (value: unknown): value is { amount: number; categoryId: string } =>
  Boolean(readFields(value, { amount: isValidAmount, categoryId: isId }));

const setSplits: Route = (call) => {
  const row = findRecord(call, 'transactions', call.params.id);
  const { expectedVersion, splits } = readFields(call.body, {
    expectedVersion: isVersion,
    splits: isListOf(isSplit, 100),
  });
  checkSplitTotal(splits, row.amount);
  for (const { categoryId } of splits) findRecord(call, 'categories', categoryId, 422);

  // The empty change alters no field, but it sends split edits through the same month check and
  // `expectedVersion` as other edits.
  const transaction = changeTransaction(call, row, expectedVersion, {});
  // Must finish before the new splits are added, since `getSplits` would return those too and they
  // would be marked as deleted. Old splits keep their rows and only get a `deletedAt`.
  for (const previousSplit of getSplits(call, [row.id])) {
    updateRecord(call, 'transaction_splits', previousSplit, previousSplit.version, { deletedAt: call.now });
  }
  const newSplits = splits.map((split) =>
    addRecord(call, 'transaction_splits', { ...split, transactionId: row.id }),
  );
  return { ...createReply(transaction), splits: newSplits.map(withoutUserId) };
};

/**
 * Tells the app whether the server has created a transaction. If not, the server will reject the request when it
 * arrives later.
 */
const resolveAttempt: Route = (call) => {
  const { tables, user } = call;
  const idempotencyKey = (call.body as { idempotencyKey?: unknown }).idempotencyKey;
  // Uses the path of the creating request, not of this one, so that the id refers to that earlier
  // attempt.
  const attemptId = getAttemptId(call, '/v1/transactions', idempotencyKey);
  const reply = tables.get('first_answers', attemptId)?.answer;
  // A missing row and a stored null both fall through, so asking again about an abandoned attempt
  // gives `abandoned` again.
  if (reply) return { status: 'completed', ...reply };
  tables.put('first_answers', { id: attemptId, userId: user.id, answer: null });
  return { status: 'abandoned' };
};

/**
 * The POST routes that create rows go through `runOnce`, so that a repeated request doesn't create
 * a second one. PATCH and PUT rely on `expectedVersion` instead.
 */
export const transactionRoutes: Routes = {
  'GET /v1/transactions': listTransactions,
  'POST /v1/transactions': (call) => runOnce(call, () => createTransaction(call)),
  'POST /v1/transfers': (call) => runOnce(call, () => createTransfer(call)),
  'POST /v1/transactions/:id/refunds': (call) => runOnce(call, () => createRefund(call)),
  'PATCH /v1/transactions/:id': updateTransaction,
  'DELETE /v1/transactions/:id': (call) => {
    rejectClosedMonth(call, findRecord(call, 'transactions', call.params.id));
    return createReply(archiveRecord(call, 'transactions'));
  },
  'GET /v1/transactions/:id/splits': (call) => {
    // Looks up the transaction first, so an unknown id is an error here instead of an empty list.
    const { id } = findRecord(call, 'transactions', call.params.id);
    return { splits: getSplits(call, [id]).map(withoutUserId) };
  },
  'PUT /v1/transactions/:id/splits': setSplits,
  'GET /v1/transaction-splits': (call) => {
    // A missing `ids` gives an empty list and is rejected. Ids without splits simply add nothing
    // to the reply.
    const transactionIds = call.query.get('ids')?.split(',') ?? [];
    if (transactionIds.length < 1 || transactionIds.length > 25)
      throw new RequestError(400, 'Ask for 1 to 25 transactions');
    return { splits: getSplits(call, transactionIds).map(withoutUserId) };
  },
  'POST /v1/transaction-attempts/resolve': resolveAttempt,
};

/*
 * Compares a wallet with a bank statement. The request is read and checked against earlier
 * attempts with the same id, then `reconcile` runs all its checks before it changes any
 * transaction. It updates the reconciled marks, books any difference as an adjustment and returns
 * that difference. The reply is stored last, so a failed attempt can be sent again with the same
 * id.
 */
import { getBalanceChange } from '@/src/ledger/guestReconciliation';
import { isMoney } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';
import { isId, isListOf, isNonBlankText, isTextUpTo, isValidMoney, readFields } from './fields';
import { rejectClosedMonth } from './planning';
import { addRecord, findRecord, getUndeletedRecords, updateRecord } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';

/**
 * Marks transactions as reconciled. If the balance differs from the bank statement, adds a transaction for the
 * difference.
 */
function reconcile(call: ServerCall, input: ReturnType<typeof readReconciliationRequest>) {
  const { accountId, statementDate, statementBalance, selectedTransactionIds, reason } = input;
  const wallet = findRecord(call, 'wallets', accountId, 422);
  // The adjustment is dated noon UTC on the statement day, and that month must still be open even
  // if no adjustment turns out to be needed.
  const occurredAt = `${statementDate}T12:00:00.000Z`;
  rejectClosedMonth(call, { occurredAt });

  const selectedIds = new Set(selectedTransactionIds);
  // A transfer touches two wallets, so the wallet may be on either side.
  const transactions = getUndeletedRecords(call, 'transactions').filter((transaction) =>
    [transaction.accountId, transaction.destinationAccountId].includes(wallet.id),
  );
  const selectedTransactions = transactions.filter((transaction) => selectedIds.has(transaction.id));
  // In America, the day of the statement ends later than in UTC.
  const statementEndTime = `${addDays(statementDate, 1)}T12:00:00.000Z`;
  // The set has dropped repeated ids, so a smaller count means that some id is unknown, archived
  // or of another wallet. Times are compared as text: for a statement of 2025-03-31, they must be
  // before "2025-04-01T12:00:00.000Z".
  if (
    selectedTransactions.length < selectedIds.size ||
    selectedTransactions.some((transaction) => transaction.occurredAt >= statementEndTime)
  ) {
    throw new RequestError(422, 'Only transactions of the wallet up to the statement date can be selected');
  }
  const reconciledBalance = selectedTransactions.reduce(
    (sum, transaction) => sum + getBalanceChange(wallet, transaction),
    wallet.openingBalance,
  );
  // With an opening balance of 1000 and selected changes of +150, the wallet has 1150. A statement
  // of 1100 gives -50, which is booked below as an expense of 50.
  const difference = statementBalance - reconciledBalance;
  if (!isMoney(difference) || (difference !== 0 && !reason.trim())) {
    throw new RequestError(422, 'An adjustment needs a reason');
  }

  for (const transaction of transactions) {
    // A transaction can be reconciled for one of its wallets and not yet for the other, so the
    // marks are a list of wallet ids.
    const reconciledWalletIds = transaction.reconciledAccountIds ?? [];
    // Unselected transactions lose their mark only up to the end of the statement day in UTC.
    // Later ones are left alone, because this statement says nothing about them.
    const isInStatement =
      selectedIds.has(transaction.id) || transaction.occurredAt < addDays(statementDate, 1);
    // Skipping transactions whose mark is already right keeps their version from rising without a
    // change.
    if (!isInStatement || reconciledWalletIds.includes(wallet.id) === selectedIds.has(transaction.id))
      continue;
    const otherWalletIds = reconciledWalletIds.filter((reconciledId) => reconciledId !== wallet.id);
    const reconciledAccountIds = selectedIds.has(transaction.id)
      ? [...otherWalletIds, wallet.id]
      : otherWalletIds;
    updateRecord(call, 'transactions', transaction, transaction.version, { reconciledAccountIds });
  }
  if (difference !== 0) {
    // The adjustment is marked as reconciled at once, because it is part of the balance that now
    // matches the statement.
    addRecord(call, 'transactions', {
      title: 'Điều chỉnh đối soát',
      amount: Math.abs(difference),
      kind: difference > 0 ? 'income' : 'expense',
      accountId: wallet.id,
      destinationAccountId: null,
      categoryId: null,
      refundOfTransactionId: null,
      occurredAt,
      note: reason,
      reconciledAccountIds: [wallet.id],
    });
  }
  return { difference };
}

const readReconciliationRequest = (body: unknown) =>
  readFields(body, {
    requestId: isNonBlankText(200),
    accountId: isId,
    statementDate: isDay,
    statementBalance: isValidMoney,
    selectedTransactionIds: isListOf(isId, 10_000),
    reason: isTextUpTo(1000),
  });

export const reconciliationRoutes: Routes = {
  /** A repeated request gets the first reply again. */
  'POST /v1/reconciliations': (call) => {
    const { tables, user } = call;
    const input = readReconciliationRequest(call.body);
    // This id doesn't contain the user id, unlike those of `getAttemptId`, so the owner has to be
    // compared below.
    const attemptId = `/v1/reconciliations ${input.requestId}`;
    const details = JSON.stringify(input);
    const earlierAttempt = tables.get('first_answers', attemptId);
    if (earlierAttempt) {
      const savedReply = earlierAttempt.answer as { details: string; reply: object };
      // Reusing an id with other details, such as a different balance, is an error; returning the
      // old reply would hide that the new values weren't applied.
      if (earlierAttempt.userId !== user.id || savedReply.details !== details) {
        throw new RequestError(409, 'This request id was used for another reconciliation');
      }
      return savedReply.reply;
    }
    const reply = reconcile(call, input);
    tables.put('first_answers', { id: attemptId, userId: user.id, answer: { details, reply } });
    return reply;
  },
};

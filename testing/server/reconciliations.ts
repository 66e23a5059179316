import { getBalanceChange } from '@/src/ledger/guestReconciliation';
import { isMoney } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';
import { id, list, money, nonBlankText, readFields, text } from './fields';
import { rejectClosedMonth } from './planning';
import { addRecord, findRecord, getUndeletedRecords, updateRecord } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';

/**
 * Marks the selected transactions as reconciled. If the balance still differs from the statement, adds a transaction
 * for the difference.
 */
function reconcile(call: ServerCall, input: ReturnType<typeof readRequest>) {
  const { accountId, statementDate, statementBalance, selectedTransactionIds, reason } = input;
  const wallet = findRecord(call, 'wallets', accountId, 422);
  const occurredAt = `${statementDate}T12:00:00.000Z`;
  rejectClosedMonth(call, { occurredAt });

  const selected = new Set(selectedTransactionIds);
  const transactions = getUndeletedRecords(call, 'transactions').filter((transaction) =>
    [transaction.accountId, transaction.destinationAccountId].includes(wallet.id),
  );
  const selectedTransactions = transactions.filter((transaction) => selected.has(transaction.id));
  // The request has no time zone. In the west, the statement date ends on the next day in UTC.
  const latestTime = `${addDays(statementDate, 1)}T12:00:00.000Z`;
  if (
    selectedTransactions.length < selected.size ||
    selectedTransactions.some((transaction) => transaction.occurredAt >= latestTime)
  ) {
    throw new RequestError(422, 'Only transactions of the wallet up to the statement date can be selected');
  }
  const balance = selectedTransactions.reduce(
    (sum, transaction) => sum + getBalanceChange(wallet, transaction),
    wallet.openingBalance,
  );
  const difference = statementBalance - balance;
  if (!isMoney(difference) || (difference !== 0 && !reason.trim())) {
    throw new RequestError(422, 'An adjustment needs a reason');
  }

  for (const transaction of transactions) {
    const reconciledIds = transaction.reconciledAccountIds ?? [];
    const isInStatement = selected.has(transaction.id) || transaction.occurredAt < addDays(statementDate, 1);
    if (!isInStatement || reconciledIds.includes(wallet.id) === selected.has(transaction.id)) continue;
    const otherIds = reconciledIds.filter((reconciledId) => reconciledId !== wallet.id);
    const reconciledAccountIds = selected.has(transaction.id) ? [...otherIds, wallet.id] : otherIds;
    updateRecord(call, 'transactions', transaction, transaction.version, { reconciledAccountIds });
  }
  if (difference !== 0) {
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

const readRequest = (body: unknown) =>
  readFields(body, {
    requestId: nonBlankText(200),
    accountId: id,
    statementDate: isDay,
    statementBalance: money,
    selectedTransactionIds: list(id, 10_000),
    reason: text(1000),
  });

export const reconciliationRoutes: Routes = {
  /** A repeated request with the same `requestId` gets the first reply again. */
  'POST /v1/reconciliations': (call) => {
    const { tables, user } = call;
    const input = readRequest(call.body);
    const attempt = `/v1/reconciliations ${input.requestId}`;
    const details = JSON.stringify(input);
    const previous = tables.get('first_answers', attempt);
    if (previous) {
      const saved = previous.answer as { details: string; reply: object };
      if (previous.userId !== user.id || saved.details !== details) {
        throw new RequestError(409, 'This request id was used for another reconciliation');
      }
      return saved.reply;
    }
    const reply = reconcile(call, input);
    tables.put('first_answers', { id: attempt, userId: user.id, answer: { details, reply } });
    return reply;
  },
};

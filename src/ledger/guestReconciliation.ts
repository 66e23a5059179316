import type { GuestFinance } from './guestFinance';
import type { ReconcileMutation } from './guestMutation';
import { isClosedMonth } from './guestPlanning';
import { exactSum, MAX_MONEY } from './money';
import { utcMonth } from './months';
import {
  adjustmentTitle,
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  MAX_RECONCILIATIONS,
  validateReconciliationReceipts,
} from './reconciliation';
import type { Account, Transaction } from './records';

/**
 * Ticks off a wallet's transactions against its statement and books what is missing as one adjustment. The same request
 * again changes nothing.
 */
export function reconcile(document: GuestFinance, request: ReconcileMutation): GuestFinance {
  const payload = canonicalText(request);
  const { id, statementDate, statementBalance, occurredAt } = request;
  const history = document.reconciliationReceipts ?? [];
  validateReconciliationReceipts(history);

  const applied = history.find((receipt) => receipt.id === id);
  if (applied) {
    if (applied.payload !== payload) throw new Error('Reconciliation request conflict');
    return document;
  }
  if (document.transactions.some((transaction) => transaction.id === id)) {
    throw new Error('Legacy reconciliation requires review');
  }
  if (history.length >= MAX_RECONCILIATIONS) throw new Error('Reconciliation history capacity reached');
  if (isClosedMonth(document, utcMonth(statementDate))) {
    throw new Error('Không thể đối soát tháng đã chốt.');
  }
  const wallet = document.accounts.find(
    (account) => account.id === request.accountId && !account.archived && !account.deletedAt,
  );
  if (!wallet) throw new Error('Số dư sao kê không hợp lệ.');

  const eligible = upToStatement(document.transactions, wallet, statementDate);
  const selected = new Set(request.selectedTransactionIds);
  const cleared = eligible.filter((transaction) => selected.has(transaction.id));
  if (cleared.length !== selected.size) throw new Error('Giao dịch đối soát không hợp lệ.');

  const balance = clearedBalance(wallet, cleared);
  const difference = statementBalance - balance;
  if (!Number.isSafeInteger(balance) || !(Math.abs(difference) <= MAX_MONEY)) {
    throw new Error('Invalid reconciliation adjustment');
  }
  const reason = request.reason.trim();
  if (difference !== 0 && !reason) throw new Error('Cần lý do điều chỉnh.');

  const marked = new Set(eligible);
  const transactions = document.transactions.map((transaction) =>
    marked.has(transaction)
      ? {
          ...transaction,
          reconciledAccountIds: withMark(transaction, wallet.id, selected.has(transaction.id)),
          version: transaction.version + 1,
          updatedAt: occurredAt,
        }
      : transaction,
  );
  if (difference !== 0) transactions.push(adjustment(id, wallet, difference, reason, occurredAt));
  return {
    ...document,
    transactions,
    reconciliationReceipts: [...history, { id, payload, difference }],
  };
}

function canonicalText(request: ReconcileMutation): string {
  const payload = encodeReconciliationRequest(request);
  const valid =
    request.id.length >= 1 &&
    request.id.length <= 200 &&
    request.reason.length <= 1000 &&
    request.selectedTransactionIds.length <= 10_000 &&
    decodeReconciliationRequest(payload) !== null &&
    !Number.isNaN(Date.parse(request.occurredAt));
  if (!valid) throw new Error('Invalid reconciliation request');
  return payload;
}

/**
 * The wallet's transactions up to the end of the statement's day, as the person's own clock has it. An adjustment is booked
 * at noon in Greenwich, which is the next day in the far east: it belongs to its statement all the same.
 */
export function upToStatement(
  transactions: Transaction[],
  wallet: Account,
  statementDate: string,
): Transaction[] {
  const cutOff = Math.max(
    Date.parse(`${statementDate}T23:59:59.999`),
    Date.parse(`${statementDate}T12:00:00.000Z`),
  );
  return transactions.filter(
    ({ deletedAt, accountId, destinationAccountId, occurredAt }) =>
      !deletedAt &&
      (accountId === wallet.id || destinationAccountId === wallet.id) &&
      Date.parse(occurredAt) <= cutOff,
  );
}

/** What the statement should say when these are all that it lists. */
export const clearedBalance = (wallet: Account, cleared: Transaction[]): number =>
  exactSum([wallet.openingBalance, ...cleared.map((transaction) => effectOn(wallet, transaction))]);

/** What the transaction does to the balance of one of its wallets. */
export function effectOn(wallet: Account, { accountId, kind, amount }: Transaction): number {
  if (accountId !== wallet.id) return kind === 'transfer' ? amount : 0;
  return kind === 'income' || kind === 'refund' ? amount : -amount;
}

function withMark(transaction: Transaction, walletId: string, cleared: boolean): string[] {
  const marks = transaction.reconciledAccountIds ?? [];
  if (!cleared) return marks.filter((mark) => mark !== walletId);
  return marks.includes(walletId) ? marks : [...marks, walletId];
}

function adjustment(
  id: string,
  wallet: Account,
  difference: number,
  reason: string,
  at: string,
): Transaction {
  return {
    id,
    title: adjustmentTitle,
    amount: Math.abs(difference),
    kind: difference > 0 ? 'income' : 'expense',
    accountId: wallet.id,
    destinationAccountId: null,
    categoryId: null,
    occurredAt: at,
    note: reason,
    refundOfTransactionId: null,
    reconciledAccountIds: [wallet.id],
    version: 1,
    createdAt: at,
    updatedAt: at,
    deletedAt: null,
  };
}

import type { GuestFinance } from './guestFinance';
import type { ReconcileMutation } from './guestMutation';
import { isClosedMonth } from './guestPlanning';
import { calculateExactSum, MAX_MONEY } from './money';
import { getUtcMonth } from './months';
import {
  adjustmentTitle,
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  MAX_RECONCILIATIONS,
  validateReconciliationReceipts,
} from './reconciliation';
import type { Account, Transaction } from './records';

/** Compares a wallet with its bank statement. If the balances differ, an adjustment is added. */
export function reconcileWallet(document: GuestFinance, request: ReconcileMutation): GuestFinance {
  const payload = validateAndEncodeRequest(request);
  const { id, statementDate, statementBalance, occurredAt } = request;
  const earlierReconciliations = document.reconciliationReceipts ?? [];
  validateReconciliationReceipts(earlierReconciliations);

  const earlierReconciliation = earlierReconciliations.find((receipt) => receipt.id === id);
  if (earlierReconciliation) {
    if (earlierReconciliation.payload !== payload) throw new Error('Reconciliation request conflict');
    return document;
  }
  if (document.transactions.some((transaction) => transaction.id === id)) {
    throw new Error('Legacy reconciliation requires review');
  }
  if (earlierReconciliations.length >= MAX_RECONCILIATIONS)
    throw new Error('Reconciliation history capacity reached');
  if (isClosedMonth(document, getUtcMonth(statementDate))) {
    throw new Error('Không thể đối soát tháng đã chốt.');
  }
  const wallet = document.accounts.find(
    (account) => account.id === request.accountId && !account.archived && !account.deletedAt,
  );
  if (!wallet) throw new Error('Số dư sao kê không hợp lệ.');

  const eligibleTransactions = getTransactionsUpToStatement(document.transactions, wallet, statementDate);
  const selectedTransactionIds = new Set(request.selectedTransactionIds);
  const selectedTransactions = eligibleTransactions.filter((transaction) =>
    selectedTransactionIds.has(transaction.id),
  );
  if (selectedTransactions.length !== selectedTransactionIds.size)
    throw new Error('Giao dịch đối soát không hợp lệ.');

  const balance = calculateBalance(wallet, selectedTransactions);
  const difference = statementBalance - balance;
  if (!Number.isSafeInteger(balance) || !(Math.abs(difference) <= MAX_MONEY)) {
    throw new Error('Invalid reconciliation adjustment');
  }
  const reason = request.reason.trim();
  if (difference !== 0 && !reason) throw new Error('Cần lý do điều chỉnh.');

  const eligibleTransactionSet = new Set(eligibleTransactions);
  const transactions = document.transactions.map((transaction) =>
    eligibleTransactionSet.has(transaction)
      ? {
          ...transaction,
          reconciledAccountIds: getReconciledWalletIds(
            transaction,
            wallet.id,
            selectedTransactionIds.has(transaction.id),
          ),
          version: transaction.version + 1,
          updatedAt: occurredAt,
        }
      : transaction,
  );
  if (difference !== 0) transactions.push(createAdjustment(id, wallet, difference, reason, occurredAt));
  return {
    ...document,
    transactions,
    reconciliationReceipts: [...earlierReconciliations, { id, payload, difference }],
  };
}

function validateAndEncodeRequest(request: ReconcileMutation): string {
  const payload = encodeReconciliationRequest(request);
  const isValidRequest =
    request.id.length >= 1 &&
    request.id.length <= 200 &&
    request.reason.length <= 1000 &&
    request.selectedTransactionIds.length <= 10_000 &&
    decodeReconciliationRequest(payload) !== null &&
    !Number.isNaN(Date.parse(request.occurredAt));
  if (!isValidRequest) throw new Error('Invalid reconciliation request');
  return payload;
}

/** Returns the wallet's transactions up to the end of the bank statement's last day. */
export function getTransactionsUpToStatement(
  transactions: Transaction[],
  wallet: Account,
  statementDate: string,
): Transaction[] {
  const latestTimeMs = Math.max(
    Date.parse(`${statementDate}T23:59:59.999`),
    Date.parse(`${statementDate}T12:00:00.000Z`),
  );
  return transactions.filter(
    ({ deletedAt, accountId, destinationAccountId, occurredAt }) =>
      !deletedAt &&
      (accountId === wallet.id || destinationAccountId === wallet.id) &&
      Date.parse(occurredAt) <= latestTimeMs,
  );
}

/** Calculates the wallet's balance: the opening balance plus the selected transactions. */
export const calculateBalance = (wallet: Account, selectedTransactions: Transaction[]): number =>
  calculateExactSum([
    wallet.openingBalance,
    ...selectedTransactions.map((transaction) => getBalanceChange(wallet, transaction)),
  ]);

/** Returns how much a transaction changes the wallet's balance. Expenses return a negative number. */
export function getBalanceChange(wallet: Account, { accountId, kind, amount }: Transaction): number {
  if (accountId !== wallet.id) return kind === 'transfer' ? amount : 0;
  return kind === 'income' || kind === 'refund' ? amount : -amount;
}

function getReconciledWalletIds(transaction: Transaction, walletId: string, isSelected: boolean): string[] {
  const walletIds = transaction.reconciledAccountIds ?? [];
  if (!isSelected) return walletIds.filter((id) => id !== walletId);
  return walletIds.includes(walletId) ? walletIds : [...walletIds, walletId];
}

function createAdjustment(
  id: string,
  wallet: Account,
  difference: number,
  reason: string,
  timestamp: string,
): Transaction {
  return {
    id,
    title: adjustmentTitle,
    amount: Math.abs(difference),
    kind: difference > 0 ? 'income' : 'expense',
    accountId: wallet.id,
    destinationAccountId: null,
    categoryId: null,
    occurredAt: timestamp,
    note: reason,
    refundOfTransactionId: null,
    reconciledAccountIds: [wallet.id],
    version: 1,
    createdAt: timestamp,
    updatedAt: timestamp,
    deletedAt: null,
  };
}

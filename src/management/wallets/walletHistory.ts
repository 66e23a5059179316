import { sortNewestFirst } from '@/src/ledger/recordLists';
import type { Transaction } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { getTransactionsOfUtcMonth } from '@/src/ledger/transactionsOfMonth';

export interface WalletDay {
  /** The date in the user's time zone, or an empty text if it is invalid. */
  day: string;
  /** Income minus expenses. */
  netAmount: number;
  transactions: Transaction[];
}

export interface WalletHistory {
  /** Number of transactions in this wallet. */
  transactionCount: number;
  /** The newest transactions, grouped by day. */
  days: WalletDay[];
}

const maxShownTransactions = 30;

export function getWalletHistory(
  transactions: Transaction[],
  walletId: string,
  timeZone: string,
): WalletHistory {
  const walletTransactions = transactions.filter(
    ({ accountId, deletedAt }) => accountId === walletId && !deletedAt,
  );

  const days: WalletDay[] = [];
  for (const [index, transaction] of sortNewestFirst(walletTransactions).entries()) {
    const day = getDayAt(transaction.occurredAt, timeZone);
    let lastDayInList = days.at(-1);
    if (lastDayInList?.day !== day) {
      if (index >= maxShownTransactions) break;
      lastDayInList = { day, netAmount: 0, transactions: [] };
      days.push(lastDayInList);
    }
    // Only the newest transactions are shown, but `netAmount` includes all of them.
    if (index < maxShownTransactions) lastDayInList.transactions.push(transaction);
    if (transaction.kind === 'income') lastDayInList.netAmount += transaction.amount;
    if (transaction.kind === 'expense') lastDayInList.netAmount -= transaction.amount;
  }
  return { transactionCount: walletTransactions.length, days };
}

/** Returns the number of transactions of each wallet in one month. */
export function countMonthTransactions(transactions: Transaction[], month: string): Map<string, number> {
  const countByWalletId = new Map<string, number>();
  for (const { accountId, deletedAt } of getTransactionsOfUtcMonth(transactions, month)) {
    if (deletedAt) continue;
    countByWalletId.set(accountId, (countByWalletId.get(accountId) ?? 0) + 1);
  }
  return countByWalletId;
}

const weekdayFormat = new Intl.DateTimeFormat('vi-VN', { weekday: 'long', timeZone: 'UTC' });

/** Formats a date in Vietnamese, for example "Thứ Hai 5/1" (Monday, 5 January). */
export function formatDayTitle(day: string): string {
  // The wallet can be shown even if a date is invalid.
  if (!day) return '—';
  const date = new Date(`${day}T00:00:00.000Z`);
  return `${weekdayFormat.format(date)} ${date.getUTCDate()}/${date.getUTCMonth() + 1}`;
}

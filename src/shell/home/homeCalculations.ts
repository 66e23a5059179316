import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { isCurrency } from '@/src/ledger/recordChecks';
import { sortNewestFirst } from '@/src/ledger/recordLists';
import type { Account, Transaction } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { getTransactionsOfMonth, groupByUtcMonth } from '@/src/ledger/transactionsOfMonth';

/** Returns the amount as text, or "—" if the currency is missing or invalid. */
export function formatAmountOrDash(
  amount: number,
  language: Language,
  currency: string | undefined,
  sign: '' | '+' | '−' = '',
): string {
  return isCurrency(currency) ? sign + formatMoney(amount, language, currency) : '—';
}

/** Returns how many expenses there were on a day, and their total. */
export function getExpensesOfDay(
  today: string,
  {
    accounts,
    transactions,
    currency,
    timeZone,
  }: { accounts: Account[]; transactions: Transaction[]; currency: string; timeZone: string },
): { count: number; amount: number } {
  const wallets = new Set(
    accounts.filter(({ currencyCode }) => currencyCode === currency).map(({ id }) => id),
  );
  const total = { count: 0, amount: 0 };
  for (const transaction of getTransactionsOfMonth(transactions, today.slice(0, 7), timeZone)) {
    const { kind, accountId, amount, occurredAt, deletedAt } = transaction;
    if (deletedAt || kind !== 'expense' || !wallets.has(accountId)) continue;
    if (getDayAt(occurredAt, timeZone) !== today) continue;
    total.count += 1;
    total.amount += amount;
  }
  return total;
}

/** Returns the latest transactions, newest first. */
export function getNewestTransactions(transactions: Transaction[], count: number): Transaction[] {
  const transactionsByMonth = groupByUtcMonth(transactions);
  const newestTransactions: Transaction[] = [];
  for (const month of [...transactionsByMonth.keys()].sort().reverse()) {
    const validTransactions = transactionsByMonth
      .get(month)!
      .filter(({ occurredAt, deletedAt }) => !deletedAt && !Number.isNaN(Date.parse(occurredAt)));
    newestTransactions.push(...sortNewestFirst(validTransactions));
    if (newestTransactions.length >= count) break;
  }
  return newestTransactions.slice(0, count);
}

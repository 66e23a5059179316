import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { isCurrency } from '@/src/ledger/recordChecks';
import { sortNewestFirst } from '@/src/ledger/recordLists';
import type { Account, Transaction } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { recordsOfMonth, utcMonths } from '@/src/ledger/transactionsOfMonth';

/** "—" where there is no currency to tell the amount in. */
export function moneyText(
  amount: number,
  language: Language,
  currency: string | undefined,
  sign: '' | '+' | '−' = '',
): string {
  return isCurrency(currency) ? sign + formatMoney(amount, language, currency) : '—';
}

/** Today's expenses from the wallets of one currency, those that are dated later today included. */
export function spentOn(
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
  const spent = { count: 0, amount: 0 };
  for (const record of recordsOfMonth(transactions, today.slice(0, 7), timeZone)) {
    const { kind, accountId, amount, occurredAt, deletedAt } = record;
    if (deletedAt || kind !== 'expense' || !wallets.has(accountId)) continue;
    if (dayAt(occurredAt, timeZone) !== today) continue;
    spent.count += 1;
    spent.amount += amount;
  }
  return spent;
}

/** The newest first. One without a readable instant has no place. */
export function newestTransactions(transactions: Transaction[], count: number): Transaction[] {
  const months = utcMonths(transactions);
  const newest: Transaction[] = [];
  for (const month of [...months.keys()].sort().reverse()) {
    const told = months
      .get(month)!
      .filter(({ occurredAt, deletedAt }) => !deletedAt && !Number.isNaN(Date.parse(occurredAt)));
    newest.push(...sortNewestFirst(told));
    if (newest.length >= count) break;
  }
  return newest.slice(0, count);
}

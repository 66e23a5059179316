import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { type CurrencySummary, type CurrencyTotal, summarizeCurrencies } from '@/src/ledger/currencySummary';
import type { Account, Transaction } from '@/src/ledger/records';
import { dayAt, dayLength } from '@/src/ledger/zoneDays';

/** Null when some record makes a sum impossible: the rest of home goes on without it. */
export function trySummary(
  accounts: Account[],
  transactions: Transaction[],
  month: string,
  timeZone: string,
): CurrencySummary | null {
  try {
    return summarizeCurrencies(accounts, transactions, month, timeZone);
  } catch {
    return null;
  }
}

/** One balance a currency. Somebody without a wallet has nothing in their own currency. */
export function balancesOf(
  summary: CurrencySummary | null,
  ownCurrency: string,
): Pick<CurrencyTotal, 'currency' | 'balance'>[] {
  if (!summary) return [];
  return summary.totals.length > 0 ? summary.totals : [{ currency: ownCurrency, balance: 0 }];
}

/** "—" where there is no currency to tell the amount in. */
export function moneyText(
  amount: number,
  language: Language,
  currency: string | undefined,
  sign: '' | '+' | '−' = '',
): string {
  return currency && /^[A-Z]{3}$/.test(currency) ? sign + formatMoney(amount, language, currency) : '—';
}

/** Today's expenses from the wallets of one currency, those that are dated later today included. */
export function spentOn(
  today: string,
  {
    accounts,
    transactions,
    currency,
    timeZone,
  }: { accounts: Account[]; transactions: Transaction[]; currency: string | undefined; timeZone: string },
): { count: number; amount: number } {
  const wallets = new Set(
    accounts.filter(({ currencyCode }) => currencyCode === currency).map(({ id }) => id),
  );
  // Asking the zone's calendar is slow: only for what is near today, since no zone is a whole day away from UTC.
  const midnight = Date.parse(today);
  const spent = { count: 0, amount: 0 };
  for (const { kind, accountId, amount, occurredAt, deletedAt } of transactions) {
    if (deletedAt || kind !== 'expense' || !wallets.has(accountId)) continue;
    const time = Date.parse(occurredAt);
    const near = time > midnight - dayLength && time < midnight + 2 * dayLength;
    if (!near || dayAt(time, timeZone) !== today) continue;
    spent.count += 1;
    spent.amount += amount;
  }
  return spent;
}

/** The newest first; of equal instants, the one that is listed first. One without a readable instant has no place. */
export function newestTransactions(transactions: Transaction[], count: number): Transaction[] {
  const newest: Transaction[] = [];
  for (const transaction of transactions) {
    const { occurredAt, deletedAt } = transaction;
    const last = newest[count - 1];
    if (deletedAt || (last && occurredAt <= last.occurredAt) || Number.isNaN(Date.parse(occurredAt)))
      continue;
    const older = newest.findIndex((listed) => listed.occurredAt < occurredAt);
    newest.splice(older < 0 ? newest.length : older, 0, transaction);
    newest.length = Math.min(newest.length, count);
  }
  return newest;
}

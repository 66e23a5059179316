import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { groupedBy } from '@/src/ledger/groupedBy';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { Transaction, TransactionKind } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';
import { figmaCopy } from '../transactionCopy';
import type { ListedEntry } from './categoryParts';

export interface DayGroup {
  /** "YYYY-MM-DD"; empty for records whose instant can't be read. */
  key: string;
  /** Newest first. */
  rows: ListedEntry[];
  today: boolean;
  label: string;
}

/** The transactions by the days of a time zone, newest day first. */
export function groupByDay(
  rows: ListedEntry[],
  timeZone: string,
  language: Language,
  todayKey = dayAt(new Date().toISOString(), timeZone),
): DayGroup[] {
  const times = new Map(rows.map((row) => [row, Date.parse(row.occurredAt) || 0]));
  const newestFirst = [...rows].sort(
    (a, b) => times.get(b)! - times.get(a)! || (a.id < b.id ? 1 : a.id > b.id ? -1 : 0),
  );

  const days = groupedBy(newestFirst, ({ occurredAt }) => dayAt(occurredAt, timeZone));
  return [...days.keys()]
    .sort()
    .reverse()
    .map((key) => {
      const today = key === todayKey;
      return { key, rows: days.get(key)!, today, label: dayLabel(key, language, today) };
    });
}

/** "Thứ Ba 5/3", and "Hôm nay · Thứ Ba 5/3" for today; "—" for no day at all. */
export function dayLabel(key: string, language: Language, today: boolean, withToday = true): string {
  const [, month, day] = key.split('-').map(Number);
  if (!month || !day) return '—';
  const weekday = figmaCopy(language, 'weekdayLong').split(',')[new Date(`${key}T12:00:00.000Z`).getUTCDay()];
  const label = `${weekday} ${day}/${month}`;
  return today && withToday ? `${figmaCopy(language, 'today')} · ${label}` : label;
}

/** "—" where there is no currency to tell the amount in. */
export function signedAmount(
  kind: TransactionKind,
  amount: number,
  currency: string | undefined,
  language: Language,
): string {
  if (!isCurrency(currency)) return '—';
  const sign = kind === 'expense' ? '−' : kind === 'transfer' ? '' : '+';
  return sign + formatMoney(amount, language, currency);
}

/** What a day brought in that currency, less what it cost. */
export function dayTotal(
  rows: Transaction[],
  walletCurrencies: ReadonlyMap<string, string>,
  currency: string,
): number {
  let total = 0;
  for (const { kind, accountId, amount } of rows) {
    if (kind === 'transfer' || walletCurrencies.get(accountId) !== currency) continue;
    total += kind === 'expense' ? -amount : amount;
  }
  return total;
}

import { keptWith } from '@/src/ledger/keptWith';
import { isDay } from '@/src/ledger/recordChecks';
import type { Transaction } from '@/src/ledger/records';
import { recordsOfMonth, recordsOfUtcMonth } from '@/src/ledger/recordsOfMonth';
import { dayAt } from '@/src/ledger/zoneDays';

/** A field that is absent or empty sets no condition. */
export interface TransactionFilter {
  query?: string;
  kind?: string;
  /** A transfer belongs to both of its wallets. */
  accountId?: string;
  /** "YYYY-MM" */
  month?: string;
  /** "YYYY-MM-DD" */
  day?: string;
  currency?: string;
  /** Where `month` and `day` are judged; without it, by the text of the instant. */
  timeZone?: string;
}

type Lookup = ReadonlyMap<string, string>;
const nothing: Lookup = new Map();

/** The transactions that meet every condition, in their order. */
export function filterTransactions(
  transactions: Transaction[],
  { query = '', kind, accountId, month, day, currency, timeZone }: TransactionFilter,
  categoryNames = nothing,
  walletCurrencies = nothing,
): Transaction[] {
  if (day && !isDay(day)) return [];
  const wanted = searchable(query.trim());
  const dayOf = (instant: string) => (timeZone ? dayAt(instant, timeZone) : instant.slice(0, 10));
  const inMonth = !month
    ? transactions
    : timeZone
      ? recordsOfMonth(transactions, month, timeZone)
      : recordsOfUtcMonth(transactions, month);
  const names = new Map([...categoryNames].map(([id, name]) => [id, searchable(name)]));

  return inMonth.filter((transaction) => {
    if (kind && transaction.kind !== kind) return false;
    if (accountId && transaction.accountId !== accountId && transaction.destinationAccountId !== accountId) {
      return false;
    }
    if (currency && walletCurrencies.get(transaction.accountId) !== currency) return false;
    if (day && dayOf(transaction.occurredAt) !== day) return false;
    return (
      !wanted || `${wordsOf(transaction)} ${names.get(transaction.categoryId ?? '') ?? ''}`.includes(wanted)
    );
  });
}

/** Some keyboards type an accent as a letter of its own: it looks alike and must be found alike. */
const searchable = (text: string) => text.normalize('NFC').toLowerCase();

/** Title and note, made ready once a record and not at every letter that somebody types. */
const wordsOf = keptWith(({ title, note }: Transaction) => searchable(`${title} ${note}`));

import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import type { Translate } from '@/src/i18n/translator';
import type { Account, Category, Transaction, TransactionKind } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { formatAmountOrDash, getNewestTransactions } from './homeCalculations';

export interface HomeRecentRow {
  id: string;
  title: string;
  /** The day of the transaction, for example "Hôm nay · Thứ Hai 5/1" ("Today · Monday 5/1"). */
  group: string;
  kind: TransactionKind;
  /** The name of the category's icon, or null. */
  icon: string | null;
  /** The name of the category. Empty if the transaction has none. */
  categoryName: string;
  meta: string;
  /** The amount as text, with a plus or minus sign. */
  amount: string;
}

interface RecentRowSources {
  transactions: Transaction[];
  accounts: Account[];
  categories: Category[];
}

interface DisplayOptions {
  t: Translate<'overview'>;
  language: Language;
  timeZone: string;
  today: string;
}

const amountSigns = { expense: '−', income: '+', transfer: '', refund: '' } as const;

/** Returns the three newest transactions for the home page. */
export function createRecentTransactionRows(
  { transactions, accounts, categories }: RecentRowSources,
  options: DisplayOptions,
): HomeRecentRow[] {
  const { language, timeZone } = options;
  return getNewestTransactions(transactions, 3).map((transaction) => {
    const { id, title, kind, amount, accountId, categoryId, occurredAt } = transaction;
    const category = categories.find((candidate) => candidate.id === categoryId);
    const wallet = accounts.find((candidate) => candidate.id === accountId);
    const time = Date.parse(occurredAt);
    return {
      id,
      title,
      kind,
      group: getDayLabel(time, options),
      icon: category?.icon ?? null,
      categoryName: category?.name ?? '',
      meta:
        [category?.name, wallet?.name].filter(Boolean).join(' · ') ||
        formatDateInWords(time, language, timeZone, 'numbers'),
      amount: formatAmountOrDash(amount, language, wallet?.currencyCode, amountSigns[kind]),
    };
  });
}

/** Returns the name of a day, for example "Hôm nay · Thứ Hai 5/1" ("Today · Monday 5/1"). */
function getDayLabel(time: number, { t, language, timeZone, today }: DisplayOptions): string {
  const day = getDayAt(time, timeZone);
  const [, month, date] = day.split('-').map(Number);
  const weekday = formatDateInWords(time, language, timeZone, 'weekday');
  const label = t('homeWeekdayDate', { weekday, date: `${date}/${month}` });
  return day === today ? `${t('homeTodayLabel')} · ${label}` : label;
}

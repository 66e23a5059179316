import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import type { Translate } from '@/src/i18n/translator';
import type { Account, Category, Transaction, TransactionKind } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { moneyText, newestTransactions } from './homeCalculations';

export interface HomeRecentRow {
  id: string;
  title: string;
  /** The day under which the row stands. */
  group: string;
  kind: TransactionKind;
  /** The category's icon key. */
  icon: string | null;
  /** Empty without a category. */
  categoryName: string;
  meta: string;
  /** With its sign. */
  amount: string;
}

interface HomeRecords {
  transactions: Transaction[];
  accounts: Account[];
  categories: Category[];
}

interface Reader {
  t: Translate<'overview'>;
  language: Language;
  timeZone: string;
  today: string;
}

const signs = { expense: '−', income: '+', transfer: '', refund: '' } as const;

/** The three newest transactions as home tells them. */
export function recentRows(
  { transactions, accounts, categories }: HomeRecords,
  reader: Reader,
): HomeRecentRow[] {
  const { language, timeZone } = reader;
  return newestTransactions(transactions, 3).map((transaction) => {
    const { id, title, kind, amount, accountId, categoryId, occurredAt } = transaction;
    const category = categories.find((candidate) => candidate.id === categoryId);
    const wallet = accounts.find((candidate) => candidate.id === accountId);
    const time = Date.parse(occurredAt);
    return {
      id,
      title,
      kind,
      group: dayLabel(time, reader),
      icon: category?.icon ?? null,
      categoryName: category?.name ?? '',
      meta:
        [category?.name, wallet?.name].filter(Boolean).join(' · ') ||
        formatDateInWords(time, language, timeZone, 'numbers'),
      amount: moneyText(amount, language, wallet?.currencyCode, signs[kind]),
    };
  });
}

/** "Hôm nay · Thứ Hai 5/1" */
function dayLabel(time: number, { t, language, timeZone, today }: Reader): string {
  const day = dayAt(time, timeZone);
  const [, month, date] = day.split('-').map(Number);
  const weekday = formatDateInWords(time, language, timeZone, 'weekday');
  const label = t('homeWeekdayDate', { weekday, date: `${date}/${month}` });
  return day === today ? `${t('homeTodayLabel')} · ${label}` : label;
}

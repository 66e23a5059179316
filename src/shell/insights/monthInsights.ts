import type { Transaction, TransactionKind, TransactionSplit } from '@/src/ledger/records';
import { getDeviceTimeZone } from '@/src/ledger/timeZoneDays';
import { getTransactionsOfMonth } from '@/src/ledger/transactionsOfMonth';
import { type CategoryAmount, getCategorySpendingOrEmpty } from './categorySpending';

export interface MonthInsights {
  /** Expenses minus refunds, at least 0. */
  totalExpenses: number;
  totalIncome: number;
  /** The expenses of days 1 to 7, 8 to 14, 15 to 21, and of the rest of the month. */
  weeklyExpenses: number[];
  categories: CategoryAmount[];
  hasData: boolean;
}

/**
 * Calculates the statistics of a month ("YYYY-MM"). Category amounts use UTC months, all other values the device's time
 * zone.
 */
export function calculateMonthInsights(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
): MonthInsights {
  const records = getTransactionsOfMonth(transactions, month, getDeviceTimeZone()).filter(
    ({ deletedAt }) => !deletedAt,
  );
  const total = (wantedKind: TransactionKind) =>
    records.reduce((sum, { kind, amount }) => (kind === wantedKind ? sum + amount : sum), 0);

  const weeklyExpenses = [0, 0, 0, 0];
  for (const { kind, amount, occurredAt } of records) {
    if (kind === 'expense') weeklyExpenses[weekOf(new Date(occurredAt))]! += amount;
  }
  return {
    totalExpenses: Math.max(0, total('expense') - total('refund')),
    totalIncome: total('income'),
    weeklyExpenses,
    categories: getCategorySpendingOrEmpty(transactions, month, splits),
    hasData: records.length > 0,
  };
}

/** Returns the week of the month, from 0 to 3, in the device's time zone. */
export const weekOf = (date: Date): number => Math.min(3, Math.floor((date.getDate() - 1) / 7));

const barColors = ['pocketCoral', 'pocketLilac', 'pocketMint', 'pocketBlue'] as const;

export interface CategoryBar {
  /** The category's id, or null for the bar that combines the smaller categories. */
  id: string | null;
  amount: number;
  /** The category's percentage of the sum of all categories. */
  percent: number;
  color: (typeof barColors)[number] | 'elevated';
}

/** Returns the four largest categories, and one bar for the rest. */
export function createCategoryBars({ categories }: MonthInsights): CategoryBar[] {
  const otherCategoriesAmount = categories
    .slice(barColors.length)
    .reduce((sum, { amount }) => sum + amount, 0);
  const bars: Omit<CategoryBar, 'percent'>[] = barColors.flatMap((color, index) => {
    const category = categories[index];
    return category ? [{ ...category, color }] : [];
  });
  if (otherCategoriesAmount > 0) bars.push({ id: null, amount: otherCategoriesAmount, color: 'elevated' });
  const total = categories.reduce((sum, { amount }) => sum + amount, 0);
  return bars.map((bar) => ({ ...bar, percent: Math.round((bar.amount / total) * 100) }));
}

/** Returns "1,5" for 1,500,000, in both languages. */
export const formatMillions = (amount: number): string =>
  String(Math.round(amount / 100_000) / 10).replace('.', ',');

import type { Transaction, TransactionKind, TransactionSplit } from '@/src/ledger/records';
import { getDeviceTimeZone } from '@/src/ledger/timeZoneDays';
import { getTransactionsOfMonth } from '@/src/ledger/transactionsOfMonth';
import { type CategoryAmount, getCategorySpendingOrEmpty } from './categorySpending';

export interface MonthInsights {
  /** All expenses minus all refunds. This is never less than 0. */
  totalExpenses: number;
  totalIncome: number;
  /** The expenses of each week of the month. The last week includes the remaining days. */
  weeklyExpenses: number[];
  categories: CategoryAmount[];
  hasData: boolean;
}

/** Calculates the income and expenses of a month. */
export function calculateMonthInsights(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
): MonthInsights {
  const monthTransactions = getTransactionsOfMonth(transactions, month, getDeviceTimeZone()).filter(
    ({ deletedAt }) => !deletedAt,
  );
  const total = (wantedKind: TransactionKind) =>
    monthTransactions.reduce((sum, { kind, amount }) => (kind === wantedKind ? sum + amount : sum), 0);

  const weeklyExpenses = [0, 0, 0, 0];
  for (const { kind, amount, occurredAt } of monthTransactions) {
    if (kind === 'expense') weeklyExpenses[weekOf(new Date(occurredAt))]! += amount;
  }
  return {
    totalExpenses: Math.max(0, total('expense') - total('refund')),
    totalIncome: total('income'),
    weeklyExpenses,
    categories: getCategorySpendingOrEmpty(transactions, month, splits),
    hasData: monthTransactions.length > 0,
  };
}

/** Returns the week of the month, from 0 to 3. */
export const weekOf = (date: Date): number => Math.min(3, Math.floor((date.getDate() - 1) / 7));

const barColors = ['pocketCoral', 'pocketLilac', 'pocketMint', 'pocketBlue'] as const;

export interface CategoryBar {
  /** The id of the category, or null for the bar that contains all smaller categories. */
  id: string | null;
  amount: number;
  /** The category's share of all expenses, in percent. */
  percent: number;
  color: (typeof barColors)[number] | 'elevated';
}

/** Returns a bar for each of the four largest categories, and one bar for all others. */
export function createCategoryBars({ categories }: MonthInsights): CategoryBar[] {
  const otherCategoriesAmount = categories
    .slice(barColors.length)
    .reduce((sum, { amount }) => sum + amount, 0);
  const categoryBars: Omit<CategoryBar, 'percent'>[] = barColors.flatMap((color, index) => {
    const category = categories[index];
    return category ? [{ ...category, color }] : [];
  });
  if (otherCategoriesAmount > 0)
    categoryBars.push({ id: null, amount: otherCategoriesAmount, color: 'elevated' });
  const total = categories.reduce((sum, { amount }) => sum + amount, 0);
  return categoryBars.map((bar) => ({ ...bar, percent: Math.round((bar.amount / total) * 100) }));
}

/** Returns the amount in millions, for example "1,5" for 1,500,000. */
export const formatMillions = (amount: number): string =>
  String(Math.round(amount / 100_000) / 10).replace('.', ',');

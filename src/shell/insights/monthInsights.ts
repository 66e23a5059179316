import { shiftCalendarMonth } from '@/src/design/calendarDays';
import type { Transaction, TransactionKind, TransactionSplit } from '@/src/ledger/records';
import { recordsOfMonth } from '@/src/ledger/recordsOfMonth';
import { deviceTimeZone } from '@/src/ledger/zoneDays';
import { type CategoryAmount, categorySpending } from './categorySpending';

export interface MonthInsights {
  /** Less refunds; never below 0. */
  spent: number;
  received: number;
  /** Days 1 to 7, 8 to 14, 15 to 21, and the rest of the month. */
  weeks: number[];
  categories: CategoryAmount[];
  /** The category that changed most against the month before, in percent. A month that runs can rise, but not yet fall. */
  change: { id: string; percent: number } | null;
  hasData: boolean;
}

/**
 * A month ("YYYY-MM") at a glance. Totals and weeks go by the phone's own calendar; categories by the UTC month, as the
 * pockets do.
 */
export function monthInsights(
  transactions: Transaction[],
  month: string,
  splits: TransactionSplit[],
  isOver: boolean,
): MonthInsights {
  const records = recordsOfMonth(transactions, month, deviceTimeZone()).filter(({ deletedAt }) => !deletedAt);
  const total = (wanted: TransactionKind) =>
    records.reduce((sum, { kind, amount }) => (kind === wanted ? sum + amount : sum), 0);

  const weeks = [0, 0, 0, 0];
  for (const { kind, amount, occurredAt } of records) {
    if (kind === 'expense') weeks[weekOf(new Date(occurredAt))]! += amount;
  }
  const categories = spendingOrNone(transactions, month, splits);
  const monthBefore = shiftCalendarMonth(month, -1);
  // Somebody who began in the middle of that month would seem to spend far more now.
  const isWhole = transactions.some(({ occurredAt }) => occurredAt < `${monthBefore}-02`);
  const before = isWhole ? spendingOrNone(transactions, monthBefore, []) : [];
  return {
    spent: Math.max(0, total('expense') - total('refund')),
    received: total('income'),
    weeks,
    categories,
    change: largestChange(categories, before, isOver),
    hasData: records.length > 0,
  };
}

/** The quarter of its month, from 0, that a moment lies in on the phone's calendar. */
export const weekOf = (moment: Date): number => Math.min(3, Math.floor((moment.getDate() - 1) / 7));

/** A refund whose share cannot be told leaves the month without categories, not the person without the month. */
function spendingOrNone(...records: Parameters<typeof categorySpending>): CategoryAmount[] {
  try {
    return categorySpending(...records);
  } catch {
    return [];
  }
}

function largestChange(
  current: CategoryAmount[],
  before: CategoryAmount[],
  isOver: boolean,
): MonthInsights['change'] {
  const previous = new Map(before.map(({ id, amount }) => [id, amount]));
  let largest: MonthInsights['change'] = null;
  for (const { id, amount } of current) {
    const then = previous.get(id);
    if (!then) continue;
    const percent = Math.round(((amount - then) / then) * 100);
    if (percent <= 0 && !isOver) continue;
    if (!largest || Math.abs(percent) > Math.abs(largest.percent)) largest = { id, percent };
  }
  return largest;
}

const barColors = ['pocketCoral', 'pocketLilac', 'pocketMint', 'pocketBlue'] as const;

export interface CategoryBar {
  /** Null for all the smaller categories together. */
  id: string | null;
  amount: number;
  /** Of everything spent, in percent. */
  share: number;
  color: (typeof barColors)[number] | 'elevated';
}

/** The four largest categories, and one bar for the rest. */
export function categoryBars({ categories, spent }: MonthInsights): CategoryBar[] {
  const rest = categories.slice(barColors.length).reduce((sum, { amount }) => sum + amount, 0);
  const bars: Omit<CategoryBar, 'share'>[] = barColors.flatMap((color, index) => {
    const category = categories[index];
    return category ? [{ ...category, color }] : [];
  });
  if (rest > 0) bars.push({ id: null, amount: rest, color: 'elevated' });
  return bars.map((bar) => ({ ...bar, share: spent > 0 ? Math.round((bar.amount / spent) * 100) : 0 }));
}

/** "1,5" for one and a half million, in both languages. */
export const inMillions = (amount: number): string =>
  String(Math.round(amount / 100_000) / 10).replace('.', ',');

import type { Budget } from './records';

/** The pockets in use. */
export const activeBudgets = (budgets: Budget[]): Budget[] =>
  budgets.filter(({ active, deletedAt }) => active && !deletedAt);

/** What is spent on a category counts in one pocket: a second one is refused. */
export const hasActiveBudget = (budgets: Budget[], category: string): boolean =>
  activeBudgets(budgets).some(({ categoryId }) => categoryId === category);

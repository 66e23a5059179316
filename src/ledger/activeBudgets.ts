import type { Budget } from './records';

export const activeBudgets = (budgets: Budget[]): Budget[] =>
  budgets.filter(({ active, deletedAt }) => active && !deletedAt);

/** Whether the category already has an active budget. It can't have a second one. */
export const hasActiveBudget = (budgets: Budget[], category: string): boolean =>
  activeBudgets(budgets).some(({ categoryId }) => categoryId === category);

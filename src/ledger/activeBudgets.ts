import type { Budget } from './records';

export const getActiveBudgets = (budgets: Budget[]): Budget[] =>
  budgets.filter(({ active, deletedAt }) => active && !deletedAt);

/** Whether the category already has an active budget. Only one is allowed. */
export const hasActiveBudget = (budgets: Budget[], category: string): boolean =>
  getActiveBudgets(budgets).some(({ categoryId }) => categoryId === category);

import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Budget, Transaction, TransactionSplit } from '@/src/ledger/records';

export interface PocketFigures {
  limit: number;
  /** Null where a record makes it impossible to tell. */
  remaining: number | null;
  /** Of the limit; beyond 100 when too much was spent, below 0 when more came back. */
  percent: number;
  /** The pocket will soon be empty. */
  near: boolean;
}

export function pocketFigures(
  budget: Budget,
  month: string,
  transactions: Transaction[],
  splits: TransactionSplit[],
): PocketFigures {
  try {
    const { limit, remaining, percent } = budgetOverview(budget, month, transactions, null, splits);
    return { limit, remaining: Math.max(0, remaining), percent, near: percent >= 80 };
  } catch {
    return { limit: budget.defaultLimit, remaining: null, percent: 0, near: false };
  }
}

import { budgetOverview } from '@/src/ledger/budgetOverview';
import type { Budget, Transaction, TransactionSplit } from '@/src/ledger/records';

export interface PocketFigures {
  limit: number;
  /** Less refunds: may be negative. Null where a record makes it impossible to tell. */
  spent: number | null;
  /** Of the limit; beyond 100 when too much was spent, below 0 when more came back. */
  percent: number;
}

export function pocketFigures(
  budget: Budget,
  month: string,
  limit: number,
  transactions: Transaction[],
  splits: TransactionSplit[],
): PocketFigures {
  try {
    const { spent, percent } = budgetOverview(budget, month, transactions, limit, splits);
    return { limit, spent, percent };
  } catch {
    return { limit, spent: null, percent: 0 };
  }
}

/** All of them together. What one cannot tell, nobody can. */
export function sumOfPockets(pockets: PocketFigures[]): Pick<PocketFigures, 'limit' | 'spent'> {
  const sums = { limit: 0, spent: 0 as number | null };
  for (const { limit, spent } of pockets) {
    sums.limit += limit;
    sums.spent = sums.spent === null || spent === null ? null : sums.spent + spent;
  }
  return sums;
}

/** More was spent than there was. */
export const isOverLimit = ({ limit, spent }: PocketFigures): boolean => spent !== null && spent > limit;

/** The pocket will soon be empty. Whether the person is reminded is another question: that share they choose. */
export const isNearLimit = (percent: number): boolean => percent >= 80;

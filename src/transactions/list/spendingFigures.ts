import type { DayGroup } from './dayGroups';

export interface SpendingFigures {
  /** Of the sums; the days are those of all money. */
  currency: string;
  /** Expenses less refunds. */
  spent: number;
  income: number;
  expenseDays: Set<string>;
  incomeDays: Set<string>;
}

export function spendingFigures(
  days: DayGroup[],
  walletCurrencies: ReadonlyMap<string, string>,
  currency: string,
): SpendingFigures {
  const figures = {
    currency,
    spent: 0,
    income: 0,
    expenseDays: new Set<string>(),
    incomeDays: new Set<string>(),
  };
  for (const { key, rows } of days) {
    for (const { kind, amount, accountId } of rows) {
      if (kind === 'expense') figures.expenseDays.add(key);
      if (kind === 'income') figures.incomeDays.add(key);
      if (walletCurrencies.get(accountId) !== currency) continue;
      if (kind === 'income') figures.income += amount;
      if (kind === 'expense') figures.spent += amount;
      if (kind === 'refund') figures.spent -= amount;
    }
  }
  return figures;
}

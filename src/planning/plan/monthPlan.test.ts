import { emptyGuestFinance } from '@/src/ledger/guestFinance';
import { aBudget } from '@/testing/records';
import { deviceMonthPlan, plannedLimit } from './monthPlan';

test('a pocket has the limit of its month, be it 0, and else the one of every month', () => {
  const [food, fun] = [aBudget({ id: 'food', defaultLimit: 500 }), aBudget({ id: 'fun', defaultLimit: 300 })];
  const document = { ...emptyGuestFinance(), budgets: [food, fun], planningPeriods: { '2026-03:food': 0 } };
  const limitsIn = (month: string) => {
    const plan = deviceMonthPlan(document, month);
    return [food, fun].map((budget) => plannedLimit(plan, budget));
  };
  expect(limitsIn('2026-03')).toEqual([0, 300]);
  expect(limitsIn('2026-04')).toEqual([500, 300]);
  // The server tells only of limits that belong to the month.
  const periods = [{ budgetId: 'food', month: '2026-03', limit: 0, carriedAmount: 0 }];
  expect(plannedLimit({ method: 'simple', close: null, periods }, food)).toBe(0);
  expect(plannedLimit({ method: 'simple', close: null, periods }, fun)).toBe(300);
  expect(plannedLimit(null, food)).toBe(500);
});

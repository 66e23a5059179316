import { emptyGuestFinance } from '@/src/ledger/guestFinance';
import { aBudget } from '@/testing/records';
import { getDeviceMonthPlan, getEffectiveLimit } from './monthPlan';

test('uses the default limit if the month has no limit', () => {
  const [food, fun] = [aBudget({ id: 'food', defaultLimit: 500 }), aBudget({ id: 'fun', defaultLimit: 300 })];
  const document = { ...emptyGuestFinance(), budgets: [food, fun], planningPeriods: { '2026-03:food': 0 } };
  const limitsIn = (month: string) => {
    const plan = getDeviceMonthPlan(document, month);
    return [food, fun].map((budget) => getEffectiveLimit(plan, budget));
  };
  expect(limitsIn('2026-03')).toEqual([0, 300]);
  expect(limitsIn('2026-04')).toEqual([500, 300]);
  // The server returns only limits that are set for this month.
  const periods = [{ budgetId: 'food', month: '2026-03', limit: 0, carriedAmount: 0 }];
  expect(getEffectiveLimit({ method: 'simple', close: null, periods }, food)).toBe(0);
  expect(getEffectiveLimit({ method: 'simple', close: null, periods }, fun)).toBe(300);
  expect(getEffectiveLimit(null, food)).toBe(500);
});

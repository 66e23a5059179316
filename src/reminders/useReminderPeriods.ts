import { useEffect, useMemo, useState } from 'react';
import type { Budget } from '@/src/ledger/records';
import { getEffectiveLimit } from '@/src/planning/plan/monthPlan';
import { useMonthPlan } from '@/src/planning/plan/useMonthPlan';

export interface ReminderPeriods {
  /** True when the budget limits of the current month are loaded. */
  periodsReady: boolean;
  periodLimits: ReadonlyMap<string, number>;
}

/** Returns each budget's limit for the month. Loads the limits again when a budget changes. */
export function useReminderPeriods(budgets: Budget[], month: string): ReminderPeriods {
  const { plan, load } = useMonthPlan(month);
  const [loadedBudgets, setLoadedBudgets] = useState<Budget[] | null>(null);
  useEffect(() => {
    let isCurrent = true;
    load().then(
      () => isCurrent && setLoadedBudgets(budgets),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [load, budgets]);

  return useMemo(
    () => ({
      periodsReady: plan !== null && loadedBudgets === budgets,
      periodLimits: new Map(budgets.map((budget) => [budget.id, getEffectiveLimit(plan, budget)])),
    }),
    [plan, loadedBudgets, budgets],
  );
}

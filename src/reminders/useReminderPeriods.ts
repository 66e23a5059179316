import { useEffect, useMemo, useState } from 'react';
import type { Budget } from '@/src/ledger/records';
import { plannedLimit } from '@/src/planning/plan/monthPlan';
import { useMonthPlan } from '@/src/planning/plan/useMonthPlan';

export interface ReminderPeriods {
  /** The limits are those of this month and of these very budgets. */
  periodsReady: boolean;
  periodLimits: ReadonlyMap<string, number>;
}

/** What each budget may take in a month. Whoever changes a budget changes the month's plan with it: it is read again. */
export function useReminderPeriods(budgets: Budget[], month: string): ReminderPeriods {
  const { plan, read } = useMonthPlan(month);
  const [readFor, setReadFor] = useState<Budget[] | null>(null);
  useEffect(() => {
    let current = true;
    read().then(
      () => current && setReadFor(budgets),
      () => {},
    );
    return () => {
      current = false;
    };
  }, [read, budgets]);

  return useMemo(
    () => ({
      periodsReady: plan !== null && readFor === budgets,
      periodLimits: new Map(budgets.map((budget) => [budget.id, plannedLimit(plan, budget)])),
    }),
    [plan, readFor, budgets],
  );
}

import { useAuth } from '@/src/session/useAuth';
import type { MonthPlanning } from './monthPlan';
import { useDevicePlan } from './useDevicePlan';
import { useServerPlan } from './useServerPlan';

/** The plan of a month, with an account or without one. */
export function useMonthPlan(month: string): MonthPlanning {
  const device = useDevicePlan(month);
  const server = useServerPlan(month);
  return useAuth().localMode ? device : server;
}

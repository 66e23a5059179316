import { useAuth } from '@/src/session/useAuth';
import type { EditableMonthPlan } from './monthPlan';
import { useDevicePlan } from './useDevicePlan';
import { useServerPlan } from './useServerPlan';

/** Returns the budget plan of a month. */
export function useMonthPlan(month: string): EditableMonthPlan {
  const devicePlan = useDevicePlan(month);
  const serverPlan = useServerPlan(month);
  return useAuth().localMode ? devicePlan : serverPlan;
}

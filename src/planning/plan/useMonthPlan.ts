import { useAuth } from '@/src/session/useAuth';
import type { EditableMonthPlan } from './monthPlan';
import { useDevicePlan } from './useDevicePlan';
import { useServerPlan } from './useServerPlan';

/** Returns the plan from the device in device-only mode, and otherwise from the server. */
export function useMonthPlan(month: string): EditableMonthPlan {
  const device = useDevicePlan(month);
  const server = useServerPlan(month);
  return useAuth().localMode ? device : server;
}

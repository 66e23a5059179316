import { useMemo } from 'react';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { type EditableMonthPlan, getDeviceMonthPlan } from './monthPlan';

const doNothing = async () => {};

export function useDevicePlan(month: string): EditableMonthPlan {
  const { data, loading, commit } = useGuestFinance();
  const plan = useMemo(() => (loading ? null : getDeviceMonthPlan(data, month)), [data, loading, month]);
  return {
    plan,
    loadFailed: false,
    load: doNothing,

    async setMethod(value) {
      await commit({ type: 'planning.method', value });
    },

    async transferLimit(transfer) {
      await commit({ type: 'planning.transfer', month, ...transfer });
    },

    async closeMonth(options) {
      const closedAt = new Date().toISOString();
      await commit({ type: 'planning.close', value: { month, closedAt, ...options } });
    },
  };
}

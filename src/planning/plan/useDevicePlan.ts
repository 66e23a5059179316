import { useMemo } from 'react';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { deviceMonthPlan, type MonthPlanning } from './monthPlan';

const nothingToRead = async () => {};

export function useDevicePlan(month: string): MonthPlanning {
  const { data, loading, commit } = useGuestFinance();
  const plan = useMemo(() => (loading ? null : deviceMonthPlan(data, month)), [data, loading, month]);
  return {
    plan,
    failed: false,
    read: nothingToRead,

    async setMethod(value) {
      await commit({ type: 'planning.method', value });
    },

    async transfer(transfer) {
      await commit({ type: 'planning.transfer', month, ...transfer });
    },

    async close(closing) {
      const closedAt = new Date().toISOString();
      await commit({ type: 'planning.close', value: { month, closedAt, ...closing } });
    },
  };
}

import { useEffect } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { useAuth } from '@/src/session/useAuth';

/** Synchronizes the planned cash flow with the user's other devices. */
export function ScheduleSync() {
  const { session, localMode } = useAuth();
  useEffect(() => {
    if (!featureFlags.cashflowCloud || !session || localMode) return;
    const controller = new AbortController();
    // This code is loaded later, so that the app starts faster.
    import('@/src/planning/cashflow/lazyBundle')
      .then(({ syncCashflowSchedules }) => syncCashflowSchedules(session, controller.signal))
      // Errors are ignored here, because the user can try again on the cash-flow screen.
      .catch(() => {});
    return () => controller.abort();
  }, [session, localMode]);
  return null;
}

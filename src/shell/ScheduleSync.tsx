import { useEffect } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { useAuth } from '@/src/session/useAuth';

/** Synchronizes the planned cash flow with the user's other devices, each time the session changes. Renders nothing. */
export function ScheduleSync() {
  const { session, localMode } = useAuth();
  useEffect(() => {
    if (!featureFlags.cashflowCloud || !session || localMode) return;
    const controller = new AbortController();
    // A dynamic import keeps this code out of the initial bundle.
    import('@/src/planning/cashflow/lazyBundle')
      .then(({ syncCashflowSchedules }) => syncCashflowSchedules(session, controller.signal))
      // Errors are ignored here, because the cash-flow screen lets the user try again.
      .catch(() => {});
    return () => controller.abort();
  }, [session, localMode]);
  return null;
}

import { useEffect } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { useAuth } from '@/src/session/useAuth';

/** Brings planned money in step with the person's other devices, once each time they come. Draws nothing. */
export function ScheduleSync() {
  const { session, localMode } = useAuth();
  useEffect(() => {
    if (!featureFlags.cashflowCloud || !session || localMode) return;
    const leaving = new AbortController();
    // The schedules are no part of the first script.
    import('@/src/planning/cashflow/lazyBundle')
      .then(({ syncCashflowSchedules }) => syncCashflowSchedules(session, leaving.signal))
      // Their room tells how they stand, and has a button for another try.
      .catch(() => {});
    return () => leaving.abort();
  }, [session, localMode]);
  return null;
}

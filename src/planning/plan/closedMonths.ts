import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { isClosedMonth } from '@/src/ledger/guestPlanning';
import { getUtcMonth } from '@/src/ledger/months';
import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';

/** How long saving waits for the check. After this time, the month counts as open. */
const checkTimeoutMs = 3_000;

/** Returns a function that checks whether the user has closed a month. If the check fails, the month counts as open. */
export function useIsMonthClosed(): (month: string) => Promise<boolean> {
  const { session, localMode } = useAuth();
  const { data } = useGuestFinance();
  return async (month) => {
    if (localMode) return isClosedMonth(data, month);
    const api = tandryApi;
    const isMonthOver = month < getUtcMonth(new Date().toISOString());
    if (!session || !api || !isMonthOver) return false;
    const load = (signal: AbortSignal) => api.getPlanning(session.access_token, month, signal);
    return raceWithTimeoutAndAbort(load, checkTimeoutMs).then(
      ({ close }) => close !== null,
      () => false,
    );
  };
}

/**
 * Returns the months that the user has closed, whose records can't be changed. A month counts as open until it has been
 * checked.
 */
export function useClosedMonths(months: string[]): ReadonlySet<string> {
  const { localMode } = useAuth();
  const { planningCloses } = useGuestFinance().data;
  const checkMonth = useEffectEvent(useIsMonthClosed());
  const [isClosedByMonth, setIsClosedByMonth] = useState<ReadonlyMap<string, boolean>>(new Map());
  const monthToCheck = localMode ? undefined : months.find((month) => !isClosedByMonth.has(month));

  useEffect(() => {
    if (!monthToCheck) return;
    let isCurrent = true;
    void checkMonth(monthToCheck).then((isClosed) => {
      if (isCurrent) setIsClosedByMonth((previous) => new Map(previous).set(monthToCheck, isClosed));
    });
    return () => {
      isCurrent = false;
    };
  }, [monthToCheck]);

  return useMemo(
    () =>
      new Set(localMode ? Object.keys(planningCloses) : months.filter((month) => isClosedByMonth.get(month))),
    [localMode, planningCloses, months, isClosedByMonth],
  );
}

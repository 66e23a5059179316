import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { isClosedMonth } from '@/src/ledger/guestPlanning';
import { getUtcMonth } from '@/src/ledger/months';
import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';

/** The app waits at most this long to find out whether a month is closed. */
const checkTimeoutMs = 3_000;

/** Returns a function that checks whether the user has closed a month. */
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

/** Returns the months that the user has closed. Their records can't be changed. */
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

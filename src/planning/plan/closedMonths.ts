import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { isClosedMonth } from '@/src/ledger/guestPlanning';
import { utcMonth } from '@/src/ledger/months';
import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';

/*
 * Nothing in a closed month changes any more. With an account, only the server knows which months those are, and tells of
 * one at a time.
 */

/** The server refuses what should have been asked about first: a save must not stand still for it. */
const longestWaitMs = 3_000;

/** Asks whether a month is closed. When nobody can tell, it counts as open. */
export function useIsClosed(): (month: string) => Promise<boolean> {
  const { session, localMode } = useAuth();
  const { data } = useGuestFinance();
  return async (month) => {
    if (localMode) return isClosedMonth(data, month);
    const api = tandryApi;
    const isOver = month < utcMonth(new Date().toISOString());
    if (!session || !api || !isOver) return false;
    const read = (signal: AbortSignal) => api.getPlanning(session.access_token, month, signal);
    return raceWithTimeoutAndAbort(read, longestWaitMs).then(
      ({ close }) => close !== null,
      () => false,
    );
  };
}

/** The closed months, as far as they are known by now. With an account, only those are asked for that are named. */
export function useClosedMonths(named: string[]): ReadonlySet<string> {
  const { localMode } = useAuth();
  const { planningCloses } = useGuestFinance().data;
  const ask = useEffectEvent(useIsClosed());
  const [answers, setAnswers] = useState<ReadonlyMap<string, boolean>>(new Map());
  const next = localMode ? undefined : named.find((month) => !answers.has(month));

  useEffect(() => {
    if (!next) return;
    let current = true;
    void ask(next).then((closed) => {
      if (current) setAnswers((before) => new Map(before).set(next, closed));
    });
    return () => {
      current = false;
    };
  }, [next]);

  return useMemo(
    () => new Set(localMode ? Object.keys(planningCloses) : named.filter((month) => answers.get(month))),
    [localMode, planningCloses, named, answers],
  );
}

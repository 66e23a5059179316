import { useEffect } from 'react';

const nextTryMs = 30_000;

/** Asks again and again after a failure: who had no connection has the answer soon after there is one. */
export function useNextTry(failed: boolean, ask: () => Promise<unknown>): void {
  useEffect(() => {
    if (!failed) return;
    const timer = setInterval(() => ask().catch(() => {}), nextTryMs);
    return () => clearInterval(timer);
  }, [failed, ask]);
}

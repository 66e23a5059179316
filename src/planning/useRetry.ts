import { useEffect } from 'react';
import { useSync } from '@/src/sync/SyncProvider';

const nextTryMs = 30_000;

/** Asks again and again after a failure: who had no connection has the answer as soon as there is one. */
export function useNextTry(failed: boolean, ask: () => Promise<unknown>): void {
  const connected = useSync().realtimeConnection === 'connected';
  useEffect(() => {
    if (!failed) return;
    const askAgain = () => {
      ask().catch(() => {});
    };
    if (connected) askAgain();
    const timer = setInterval(askAgain, nextTryMs);
    return () => clearInterval(timer);
  }, [failed, ask, connected]);
}

import { useEffect } from 'react';
import { useSync } from '@/src/sync/SyncProvider';

const retryIntervalMs = 30_000;

/** After an error, calls `load` again every 30 seconds. */
export function useRetry(failed: boolean, load: () => Promise<unknown>): void {
  const isRealtimeConnected = useSync().realtimeConnection === 'connected';
  useEffect(() => {
    if (!failed) return;
    const retry = () => {
      load().catch(() => {});
    };
    if (isRealtimeConnected) retry();
    const retryTimer = setInterval(retry, retryIntervalMs);
    return () => clearInterval(retryTimer);
  }, [failed, load, isRealtimeConnected]);
}

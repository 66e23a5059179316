import { useEffect } from 'react';
import { useSync } from '@/src/sync/SyncProvider';

const retryIntervalMs = 30_000;

/** After a failure, retries every 30 seconds, and also as soon as the realtime feed is connected. */
export function useRetry(failed: boolean, load: () => Promise<unknown>): void {
  const connected = useSync().realtimeConnection === 'connected';
  useEffect(() => {
    if (!failed) return;
    const retry = () => {
      load().catch(() => {});
    };
    if (connected) retry();
    const timer = setInterval(retry, retryIntervalMs);
    return () => clearInterval(timer);
  }, [failed, load, connected]);
}

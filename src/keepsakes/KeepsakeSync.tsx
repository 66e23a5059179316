import { useEffect } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { synchronizeKeepsakes } from './cloudKeepsakes';
import { listKeepsakes } from './keepsakeStore';

const everyMs = 30_000;

/** Sends keepsakes that wait, whichever room is open. Draws nothing. */
export function KeepsakeSync() {
  const { session } = useAuth();
  const { realtimeConnection } = useSync();
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the feed is back, so is the connection.
  useEffect(() => {
    if (!session) return;
    const owner = session.user.id;
    let refused: string[] = [];
    const send = async () => {
      const waiting = await listKeepsakes(owner);
      // What the server refuses waits for the person.
      if (waiting.every(({ id }) => refused.includes(id))) return;
      ({ refused } = await synchronizeKeepsakes(session.access_token, owner));
    };
    const tryToSend = () => void send().catch(() => {});
    tryToSend();
    const timer = setInterval(tryToSend, everyMs);
    const stopFollowing = onForegroundChange((foreground) => foreground && tryToSend());
    return () => {
      clearInterval(timer);
      stopFollowing();
    };
  }, [session, realtimeConnection]);
  return null;
}

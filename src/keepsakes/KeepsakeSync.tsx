import { useEffect } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { isRefusedKeepsake, synchronizeKeepsakes } from './cloudKeepsakes';
import { listKeepsakes } from './keepsakeStore';
import { listDeletedUnconfirmed } from './unconfirmedDeletions';

const everyMs = 30_000;

/** Sends keepsakes that wait, whichever room is open. Draws nothing. */
export function KeepsakeSync() {
  const { session } = useAuth();
  const { realtimeConnection } = useSync();
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the feed is back, so is the connection.
  useEffect(() => {
    if (!session) return;
    const owner = session.user.id;
    let isFirst = true;
    const send = async () => {
      const waiting = await listKeepsakes(owner);
      // The server may hold them all the same. If it does not, asking again and again would not help.
      const deleted = isFirst ? await listDeletedUnconfirmed(owner) : [];
      isFirst = false;
      // What the server refuses waits for the person.
      if (deleted.length === 0 && waiting.every(isRefusedKeepsake)) return;
      await synchronizeKeepsakes(session.access_token, owner);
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

import { useEffect } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { isRejectedKeepsake, synchronizeKeepsakes } from './cloudKeepsakes';
import { listKeepsakes } from './keepsakeStore';
import { listUnconfirmedDeletions } from './unconfirmedDeletions';

const retryIntervalMs = 30_000;

/** Sends changed keepsakes to the server in the background. Renders nothing. */
export function KeepsakeSync() {
  const { session } = useAuth();
  const { realtimeConnection } = useSync();
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the feed reconnects, the connection is back.
  useEffect(() => {
    if (!session) return;
    const owner = session.user.id;
    let isFirstAttempt = true;
    const sendPendingChanges = async () => {
      const pendingKeepsakes = await listKeepsakes(owner);
      // Deleted keepsakes may still exist on the server. Only the first attempt checks this.
      const unconfirmedDeletions = isFirstAttempt ? await listUnconfirmedDeletions(owner) : [];
      isFirstAttempt = false;
      // A rejected change isn't sent again until the user edits it.
      if (unconfirmedDeletions.length === 0 && pendingKeepsakes.every(isRejectedKeepsake)) return;
      await synchronizeKeepsakes(session.access_token, owner);
    };
    const trySendingPendingChanges = () => void sendPendingChanges().catch(() => {});
    trySendingPendingChanges();
    const timer = setInterval(trySendingPendingChanges, retryIntervalMs);
    const unsubscribe = onForegroundChange((isForeground) => isForeground && trySendingPendingChanges());
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [session, realtimeConnection]);
  return null;
}

import { useEffect } from 'react';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { sendWaitingKeepsakes } from './sendWaitingKeepsakes';

/** Sends keepsakes that wait as soon as there is a connection, whichever room is open. Draws nothing. */
export function KeepsakeSync() {
  const { session } = useAuth();
  const isConnected = useSync().realtimeConnection === 'connected';
  useEffect(() => {
    if (session && isConnected) sendWaitingKeepsakes(session).catch(() => {});
  }, [session, isConnected]);
  return null;
}

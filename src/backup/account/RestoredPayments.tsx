import { useEffect } from 'react';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { putPaymentsRight } from './putPaymentsRight';

/** Finishes a restore whose answer was lost, or during which the app ended, once there is a connection. Draws nothing. */
export function RestoredPayments() {
  const { session } = useAuth();
  const { realtimeConnection, refreshRemote } = useSync();
  const isConnected = realtimeConnection === 'connected';
  useEffect(() => {
    if (!session || !tandryApi || !isConnected) return;
    putPaymentsRight(tandryApi, session)
      .then((hasChanged) => (hasChanged ? refreshRemote() : undefined))
      .catch(() => {});
  }, [session, isConnected, refreshRemote]);
  return null;
}

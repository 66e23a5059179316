import { useEffect } from 'react';
import { notifyCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useBills } from '@/src/sync/BillsProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSync } from '@/src/sync/SyncProvider';
import { restorePaymentDetails } from './restorePaymentDetails';

/** Completes a restore that was interrupted, for example by a lost connection. Renders nothing. */
export function InterruptedRestoreHandler() {
  const { session } = useAuth();
  const { bills } = useBills();
  const { subscriptions } = useSubscriptions();
  const { realtimeConnection, refreshRemote } = useSync();
  // biome-ignore lint/correctness/useExhaustiveDependencies: retries when a list changes or the feed connects
  useEffect(() => {
    if (!session || !tandryApi) return;
    restorePaymentDetails(tandryApi, session)
      .then((hasChanged) => {
        if (!hasChanged) return;
        notifyCloudKeepsakesChanged(session.user.id);
        return refreshRemote();
      })
      .catch(() => {});
  }, [session, bills, subscriptions, realtimeConnection, refreshRemote]);
  return null;
}

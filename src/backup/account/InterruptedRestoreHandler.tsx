import { useEffect } from 'react';
import { tellCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useBills } from '@/src/sync/BillsProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSync } from '@/src/sync/SyncProvider';
import { putPaymentsRight } from './restorePaymentDetails';

/** Finishes a restore whose answer was lost, or during which the app ended, once the lists hold it. Draws nothing. */
export function RestoredPayments() {
  const { session } = useAuth();
  const { bills } = useBills();
  const { subscriptions } = useSubscriptions();
  const { realtimeConnection, refreshRemote } = useSync();
  // biome-ignore lint/correctness/useExhaustiveDependencies: new lists may be restored ones, and a new feed means that there is a connection.
  useEffect(() => {
    if (!session || !tandryApi) return;
    putPaymentsRight(tandryApi, session)
      .then((hasChanged) => {
        if (!hasChanged) return;
        tellCloudKeepsakesChanged(session.user.id);
        return refreshRemote();
      })
      .catch(() => {});
  }, [session, bills, subscriptions, realtimeConnection, refreshRemote]);
  return null;
}

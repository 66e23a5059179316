import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { useWaitingKeepsakes } from '@/src/keepsakes/usePendingKeepsakeCount';
import { countBegunDrafts } from '@/src/receipts/drafts/pendingDrafts';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import type { OnlyHere } from './unsyncedCounts';

/** What only this phone has of an account, for a screen that stays open. */
export function useOnlyHere(): OnlyHere {
  const { pendingCount, conflictCount } = useSync();
  const keepsakes = useWaitingKeepsakes();
  return { changes: pendingCount, refused: conflictCount, keepsakes, receipts: useBegunReceipts() };
}

function useBegunReceipts(): number {
  const owner = useAuth().session?.user.id;
  const path = usePathname();
  const [count, setCount] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back to the screen may have saved one.
  useEffect(() => {
    let here = true;
    if (owner) {
      countBegunDrafts(owner).then(
        (begun) => here && setCount(begun),
        () => {},
      );
    }
    return () => {
      here = false;
    };
  }, [owner, path]);
  return count;
}

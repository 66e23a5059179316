import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { usePendingKeepsakeCount } from '@/src/keepsakes/usePendingKeepsakeCount';
import { countStartedSaves } from '@/src/receipts/drafts/pendingDrafts';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import type { UnsyncedCounts } from './unsyncedCounts';

/** Returns how many records aren't synced yet. */
export function useUnsyncedCounts(): UnsyncedCounts {
  const { pendingCount, conflictCount } = useSync();
  const keepsakes = usePendingKeepsakeCount();
  return {
    pendingChanges: pendingCount,
    rejectedChangeCount: conflictCount,
    keepsakes,
    unsavedReceiptCount: useUnsavedReceiptCount(),
  };
}

function useUnsavedReceiptCount(): number {
  const owner = useAuth().session?.user.id;
  const pathname = usePathname();
  const [count, setCount] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the user may have saved a receipt on another screen.
  useEffect(() => {
    let isCurrent = true;
    if (owner) {
      countStartedSaves(owner).then(
        (draftCount) => isCurrent && setCount(draftCount),
        () => {},
      );
    }
    return () => {
      isCurrent = false;
    };
  }, [owner, pathname]);
  return count;
}

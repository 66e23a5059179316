import { createSnapshotStore } from '@/src/platform/snapshotStore';

/** Moves with each restored backup. What a page took over from the records before then no longer holds. */
export const restores = createSnapshotStore(0);

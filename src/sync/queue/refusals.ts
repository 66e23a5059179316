import { createSnapshotStore } from '@/src/platform/snapshotStore';

/** Moves with each change that the server refuses at once. The next try must stand on what the server has by now. */
export const refusals = createSnapshotStore(0);

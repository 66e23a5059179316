import { createSnapshotStore } from '@/src/platform/snapshotStore';

/** What somebody wrote down last. The list goes to its month: an older one or a filter that was open would hide it. */
export const writtenEntry = createSnapshotStore<{ occurredAt: string } | null>(null);

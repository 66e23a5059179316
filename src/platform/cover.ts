import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from './snapshotStore';

/**
 * The one switch that the lock sets. Sheets and questions draw above the lock screen, so they
 * step aside by themselves while the app is covered.
 */
const cover = createSnapshotStore<boolean>(false);

export const setCovered = cover.publish;
export const isCovered = cover.snapshot;
export const onCoverChange = cover.subscribe;

export const useCovered = (): boolean => useSyncExternalStore(onCoverChange, isCovered, isCovered);

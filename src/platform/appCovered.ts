import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from './snapshotStore';

/**
 * The one switch that the lock sets. Sheets and questions draw above the lock screen, so they
 * step aside by themselves while the app is covered.
 */
const cover = createSnapshotStore<boolean>(false);

export const setAppCovered = cover.publish;
export const isAppCovered = cover.snapshot;
export const onAppCoverChange = cover.subscribe;

export const useAppCovered = (): boolean =>
  useSyncExternalStore(onAppCoverChange, isAppCovered, isAppCovered);

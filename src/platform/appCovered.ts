import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from './snapshotStore';

/** True while the lock screen or a similar page covers the app. Overlays and dialogs are then hidden. */
const appCoveredStore = createSnapshotStore<boolean>(false);

export const setAppCovered = appCoveredStore.publish;
export const isAppCovered = appCoveredStore.snapshot;
export const onAppCoverChange = appCoveredStore.subscribe;

export const useAppCovered = (): boolean =>
  useSyncExternalStore(onAppCoverChange, isAppCovered, isAppCovered);

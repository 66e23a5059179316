import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from './snapshotStore';

/** True while the lock screen or a similar page covers the app. Overlays and dialogs are then hidden. */
const coveredStore = createSnapshotStore<boolean>(false);

export const setAppCovered = coveredStore.publish;
export const isAppCovered = coveredStore.snapshot;
export const onAppCoverChange = coveredStore.subscribe;

export const useAppCovered = (): boolean =>
  useSyncExternalStore(onAppCoverChange, isAppCovered, isAppCovered);

/*
 * Keeps one boolean outside React, so that plain code can read or watch it while components
 * re-render through a hook on the same store.
 */
import { useSyncExternalStore } from 'react';
import { createSnapshotStore } from './snapshotStore';

/** True while the lock screen covers the app. */
const appCoveredStore = createSnapshotStore<boolean>(false);

export const setAppCovered = appCoveredStore.publish;
export const isAppCovered = appCoveredStore.snapshot;
export const onAppCoverChange = appCoveredStore.subscribe;

export const useAppCovered = (): boolean =>
  useSyncExternalStore(onAppCoverChange, isAppCovered, isAppCovered);

import { useSyncExternalStore } from 'react';

/**
 * The one switch that the lock sets. Sheets and questions draw above the lock screen, so they
 * step aside by themselves while the app is covered.
 */
let covered = false;
const listeners = new Set<() => void>();

export function setCovered(next: boolean): void {
  if (next === covered) return;
  covered = next;
  for (const listener of [...listeners]) listener();
}

export const isCovered = (): boolean => covered;

export function onCoverChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export const useCovered = (): boolean => useSyncExternalStore(onCoverChange, isCovered, isCovered);

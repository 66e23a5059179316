import { useCallback, useEffect, useRef } from 'react';
import { isForeground, onForegroundChange } from '@/src/platform/device';

/** Lets a running task check whether its result may still be used. */
export interface TaskGuard {
  /** Aborted when the card is unmounted. */
  unmountSignal: AbortSignal;
  /** False if the card was unmounted, or if the app was in the background after the task started. */
  isCurrent(): boolean;
}

/** Returns a function that creates a guard. Call that function when a task starts. */
export function useTaskGuard(): () => TaskGuard {
  const unmountController = useRef<AbortController>(null);
  const foregroundChangeCount = useRef(0);

  useEffect(() => {
    const controller = new AbortController();
    unmountController.current = controller;
    const unsubscribe = onForegroundChange(() => {
      foregroundChangeCount.current += 1;
    });
    return () => {
      unsubscribe();
      controller.abort();
    };
  }, []);

  return useCallback(() => {
    const { signal } = unmountController.current!;
    const countAtStart = foregroundChangeCount.current;
    return {
      unmountSignal: signal,
      isCurrent: () => !signal.aborted && isForeground() && foregroundChangeCount.current === countAtStart,
    };
  }, []);
}

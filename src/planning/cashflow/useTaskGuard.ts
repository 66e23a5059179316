import { useCallback, useEffect, useRef } from 'react';
import { isForeground, onForegroundChange } from '@/src/platform/device';

/** Tells a task whether its result can still be used. */
export interface TaskGuard {
  /** Cancels requests when the card is unmounted. */
  unmountSignal: AbortSignal;
  /** False if the result of the task may be outdated. */
  isCurrent(): boolean;
}

/** Returns a function to call at the start of each task. */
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
    const foregroundChangeCountAtStart = foregroundChangeCount.current;
    return {
      unmountSignal: signal,
      isCurrent: () =>
        !signal.aborted && isForeground() && foregroundChangeCount.current === foregroundChangeCountAtStart,
    };
  }, []);
}

const debounceMs = 350;

/** Returns an object that calls `run` after a short delay. Several quick requests cause only one call. */
export function createQueueWakeup(run: () => void) {
  let isDisposed = false;
  let debounceTimer: ReturnType<typeof setTimeout> | undefined;
  return {
    /** Does nothing if there are no pending changes, or if they are already being sent. */
    request(pendingCount: number, busy: boolean): void {
      if (isDisposed || pendingCount <= 0 || busy) return;
      clearTimeout(debounceTimer);
      debounceTimer = setTimeout(run, debounceMs);
    },
    dispose(): void {
      isDisposed = true;
      clearTimeout(debounceTimer);
    },
  };
}

const calmMs = 350;

/** Runs once things have been calm for a moment after a change: a burst of changes gives one run. */
export function createQueueWakeup(run: () => void) {
  let disposed = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    /** `busy`: the queue is being sent already. */
    request(pendingCount: number, busy: boolean): void {
      if (disposed || pendingCount <= 0 || busy) return;
      clearTimeout(timer);
      timer = setTimeout(run, calmMs);
    },
    dispose(): void {
      disposed = true;
      clearTimeout(timer);
    },
  };
}

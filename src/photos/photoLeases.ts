export interface PhotoLeaseGate {
  /** Runs a task that uses the owner's photos. Waits first if a cleanup is running. */
  use<T>(owner: string, task: () => Promise<T>): Promise<T>;
  /**
   * Runs a cleanup of the owner's photos. Returns null without running it if the photos are in use or another cleanup
   * is running.
   */
  clean<T>(owner: string, task: () => Promise<T>): Promise<T | null>;
}

/** Prevents a cleanup from deleting photos that are in use. */
export function createPhotoLeaseGate(): PhotoLeaseGate {
  const runningTaskCounts = new Map<string, number>();
  const runningCleanups = new Map<string, Promise<unknown>>();
  const updateRunningTaskCount = (owner: string, change: 1 | -1) => {
    const count = (runningTaskCounts.get(owner) ?? 0) + change;
    if (count > 0) runningTaskCounts.set(owner, count);
    else runningTaskCounts.delete(owner);
  };

  return {
    async use(owner, task) {
      while (runningCleanups.has(owner)) await runningCleanups.get(owner);
      updateRunningTaskCount(owner, 1);
      try {
        return await task();
      } finally {
        updateRunningTaskCount(owner, -1);
      }
    },

    async clean(owner, task) {
      if (runningTaskCounts.has(owner) || runningCleanups.has(owner)) return null;
      const cleanupPromise = Promise.resolve()
        .then(task)
        .finally(() => runningCleanups.delete(owner));
      runningCleanups.set(
        owner,
        cleanupPromise.catch(() => {}),
      );
      return cleanupPromise;
    },
  };
}

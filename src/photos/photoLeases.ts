export interface PhotoLeaseGate {
  /** Runs a task that uses the owner's photos. No photos are deleted during the task. */
  use<T>(owner: string, task: () => Promise<T>): Promise<T>;
  /** Runs a task that deletes photos. If the owner's photos are in use, it returns null and does nothing. */
  clean<T>(owner: string, task: () => Promise<T>): Promise<T | null>;
}

/** Prevents the app from deleting photos that are in use. */
export function createPhotoLeaseGate(): PhotoLeaseGate {
  const runningTaskCounts = new Map<string, number>();
  const runningCleanups = new Map<string, Promise<unknown>>();
  const updateRunningTaskCount = (owner: string, change: 1 | -1) => {
    const newTaskCount = (runningTaskCounts.get(owner) ?? 0) + change;
    if (newTaskCount > 0) runningTaskCounts.set(owner, newTaskCount);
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

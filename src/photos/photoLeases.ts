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
  const activeUseCounts = new Map<string, number>();
  const runningCleanups = new Map<string, Promise<unknown>>();
  const updateActiveUseCount = (owner: string, change: 1 | -1) => {
    const count = (activeUseCounts.get(owner) ?? 0) + change;
    if (count > 0) activeUseCounts.set(owner, count);
    else activeUseCounts.delete(owner);
  };

  return {
    async use(owner, task) {
      while (runningCleanups.has(owner)) await runningCleanups.get(owner);
      updateActiveUseCount(owner, 1);
      try {
        return await task();
      } finally {
        updateActiveUseCount(owner, -1);
      }
    },

    async clean(owner, task) {
      if (activeUseCounts.has(owner) || runningCleanups.has(owner)) return null;
      const cleanup = Promise.resolve()
        .then(task)
        .finally(() => runningCleanups.delete(owner));
      runningCleanups.set(
        owner,
        cleanup.catch(() => {}),
      );
      return cleanup;
    },
  };
}

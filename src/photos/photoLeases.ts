export interface PhotoLeaseGate {
  /** Waits while the owner's photos are being cleaned up. Several tasks can use the photos at the same time. */
  use<T>(owner: string, task: () => Promise<T>): Promise<T>;
  /** Returns null without running the task if the owner's photos are in use or being cleaned up. */
  clean<T>(owner: string, task: () => Promise<T>): Promise<T | null>;
}

/** Prevents a cleanup from deleting photos that are in use. Each photo store has its own gate. */
export function createPhotoLeaseGate(): PhotoLeaseGate {
  const uses = new Map<string, number>();
  const cleanups = new Map<string, Promise<unknown>>();
  const changeUseCount = (owner: string, change: 1 | -1) => {
    const count = (uses.get(owner) ?? 0) + change;
    if (count > 0) uses.set(owner, count);
    else uses.delete(owner);
  };

  return {
    async use(owner, task) {
      while (cleanups.has(owner)) await cleanups.get(owner);
      changeUseCount(owner, 1);
      try {
        return await task();
      } finally {
        changeUseCount(owner, -1);
      }
    },

    async clean(owner, task) {
      if (uses.has(owner) || cleanups.has(owner)) return null;
      const cleanup = Promise.resolve()
        .then(task)
        .finally(() => cleanups.delete(owner));
      cleanups.set(
        owner,
        cleanup.catch(() => {}),
      );
      return cleanup;
    },
  };
}

export interface PhotoLeaseGate {
  /** Waits while the owner's photos are being cleaned up. Any number of uses go on side by side. */
  use<T>(owner: string, task: () => Promise<T>): Promise<T>;
  /** Never waits: gives null, without running the task, when somebody uses or cleans the owner's photos. */
  clean<T>(owner: string, task: () => Promise<T>): Promise<T | null>;
}

/** Keeps the cleanup of a photo store away from photos in use. Each store has a gate of its own. */
export function createPhotoLeaseGate(): PhotoLeaseGate {
  const uses = new Map<string, number>();
  const cleanups = new Map<string, Promise<unknown>>();
  const countUse = (owner: string, by: 1 | -1) => {
    const count = (uses.get(owner) ?? 0) + by;
    if (count > 0) uses.set(owner, count);
    else uses.delete(owner);
  };

  return {
    async use(owner, task) {
      while (cleanups.has(owner)) await cleanups.get(owner);
      countUse(owner, 1);
      try {
        return await task();
      } finally {
        countUse(owner, -1);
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

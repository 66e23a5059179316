/** Creates a store for one value. Components are updated when a new value is published. */
export function createSnapshotStore<Snapshot>(initial: Snapshot) {
  let currentValue = initial;
  const listeners = new Set<() => void>();
  return {
    snapshot: () => currentValue,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    publish(next: Snapshot) {
      if (next === currentValue) return;
      currentValue = next;
      for (const listener of [...listeners]) listener();
    },
  };
}

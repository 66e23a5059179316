/** Calls listeners when a user's keepsakes change. */
export function createOwnerListeners() {
  const listeners = new Set<(owner: string) => void>();
  return {
    subscribe(listener: (owner: string) => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    notify(owner: string): void {
      for (const listener of [...listeners]) {
        // Errors in listeners are ignored, because the change is already saved.
        try {
          listener(owner);
        } catch {}
      }
    },
  };
}

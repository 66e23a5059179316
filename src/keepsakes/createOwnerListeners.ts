/** Tells everybody who listens whose keepsakes have changed. */
export function createOwnerNews() {
  const listeners = new Set<(owner: string) => void>();
  return {
    subscribe(listener: (owner: string) => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(owner: string): void {
      for (const listener of [...listeners]) {
        // Nobody who only listens can make a change fail that is stored.
        try {
          listener(owner);
        } catch {}
      }
    },
  };
}

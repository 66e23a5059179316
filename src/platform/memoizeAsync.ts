/** Loads the value once and returns the same promise to all callers. After an error, the next call tries again. */
export function memoizeAsync<T>(load: () => Promise<T>): () => Promise<T> {
  let memoizedPromise: Promise<T> | null = null;
  return () => {
    if (!memoizedPromise) {
      memoizedPromise = load();
      memoizedPromise.catch(() => {
        memoizedPromise = null;
      });
    }
    return memoizedPromise;
  };
}

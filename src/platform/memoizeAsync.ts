/** Loads a value only once, even if it is needed several times. After an error, the next call tries again. */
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

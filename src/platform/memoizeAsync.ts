/** One attempt shared by everybody who asks; a failed one is forgotten, so that the next to ask tries again. */
export function memoizeAsync<T>(start: () => Promise<T>): () => Promise<T> {
  let attempt: Promise<T> | null = null;
  return () => {
    if (!attempt) {
      attempt = start();
      attempt.catch(() => {
        attempt = null;
      });
    }
    return attempt;
  };
}

const MAX_CACHED_TEXTS = 4096;

/** Caches the result of a function for each text, because the parser checks the same line many times. */
export function memoizeByText<Result>(compute: (text: string) => Result): (text: string) => Result {
  const cache = new Map<string, Result>();
  return (text) => {
    const cachedResult = cache.get(text);
    if (cachedResult !== undefined) return cachedResult;
    const result = compute(text);
    if (cache.size >= MAX_CACHED_TEXTS) cache.clear();
    cache.set(text, result);
    return result;
  };
}

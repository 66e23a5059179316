/** Returns a function that remembers its result for each object. Don't modify these objects. */
export function memoizeByObject<Source extends object, Result>(
  compute: (source: Source) => Result,
): (source: Source) => Result {
  const cachedResults = new WeakMap<Source, { result: Result }>();
  return (source) => {
    const cacheEntry = cachedResults.get(source) ?? { result: compute(source) };
    cachedResults.set(source, cacheEntry);
    return cacheEntry.result;
  };
}

/** Returns a function that remembers its result for each object. Don't modify these objects. */
export function memoizeByObject<Source extends object, Result>(
  compute: (source: Source) => Result,
): (source: Source) => Result {
  const cache = new WeakMap<Source, { result: Result }>();
  return (source) => {
    const cacheEntry = cache.get(source) ?? { result: compute(source) };
    cache.set(source, cacheEntry);
    return cacheEntry.result;
  };
}

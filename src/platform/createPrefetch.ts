/**
 * Loads a value before it is needed. The first take() with the same arguments gets the prefetched result. Every other
 * take() loads again.
 */
export function createPrefetch<Result, Args extends string[]>(load: (...args: Args) => Promise<Result>) {
  let prefetched: { key: string; result: Promise<Result> } | null = null;
  return {
    prefetch(...args: Args): Promise<Result> {
      const result = load(...args);
      // The caller of take() handles the error. Without this, it would count as unhandled.
      result.catch(() => {});
      prefetched = { key: args.join(), result };
      return result;
    },
    take(...args: Args): Promise<Result> {
      const previous = prefetched;
      prefetched = null;
      return previous?.key === args.join() ? previous.result : load(...args);
    },
  };
}

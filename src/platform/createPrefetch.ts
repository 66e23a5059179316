/** Loads a value before it is needed, so that it is available faster. */
export function createPrefetch<Result, Args extends string[]>(load: (...args: Args) => Promise<Result>) {
  let prefetchedCall: { argsKey: string; result: Promise<Result> } | null = null;
  return {
    prefetch(...args: Args): Promise<Result> {
      const result = load(...args);
      // Prevents an "unhandled rejection" error.
      result.catch(() => {});
      prefetchedCall = { argsKey: args.join(), result };
      return result;
    },
    take(...args: Args): Promise<Result> {
      const lastPrefetchedCall = prefetchedCall;
      prefetchedCall = null;
      return lastPrefetchedCall?.argsKey === args.join() ? lastPrefetchedCall.result : load(...args);
    },
  };
}

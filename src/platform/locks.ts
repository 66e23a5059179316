/**
 * A queue of its own: tasks run one after another in the order in which they were asked for,
 * and one that fails doesn't hold up the next.
 */
export function createLock(): <T>(task: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => {});
    return result;
  };
}

/** A queue for each owner. */
export function createOwnerLock(): <T>(owner: string, task: () => Promise<T>) => Promise<T> {
  const queues = new Map<string, ReturnType<typeof createLock>>();
  return (owner, task) => {
    const queue = queues.get(owner) ?? createLock();
    queues.set(owner, queue);
    return queue(task);
  };
}

/** Several queues at once: so many tasks run at a time, begun in the order in which they were asked for. */
export function limitConcurrency(count: number): <T>(task: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = [];
  let free = count;
  return async (task) => {
    if (free > 0) free -= 1;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await task();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free += 1;
    }
  };
}

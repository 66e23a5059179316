/** Creates a lock. It runs tasks one after another, in the order of the calls. */
export function createLock(): <T>(task: () => Promise<T>) => Promise<T> {
  let lastTask: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = lastTask.then(task);
    lastTask = result.catch(() => {});
    return result;
  };
}

/** Creates a lock that runs the tasks of each owner one after another. */
export function createOwnerLock(): <T>(owner: string, task: () => Promise<T>) => Promise<T> {
  const lockByOwner = new Map<string, ReturnType<typeof createLock>>();
  return (owner, task) => {
    const withLock = lockByOwner.get(owner) ?? createLock();
    lockByOwner.set(owner, withLock);
    return withLock(task);
  };
}

/** Runs at most `count` tasks at the same time. The others wait. */
export function limitConcurrency(count: number): <T>(task: () => Promise<T>) => Promise<T> {
  const waitingTasks: (() => void)[] = [];
  let freeSlotCount = count;
  return async (task) => {
    if (freeSlotCount > 0) freeSlotCount -= 1;
    else await new Promise<void>((resolve) => waitingTasks.push(resolve));
    try {
      return await task();
    } finally {
      const startNextTask = waitingTasks.shift();
      if (startNextTask) startNextTask();
      else freeSlotCount += 1;
    }
  };
}

/**
 * A queue of its own: tasks run one after another in the order in which they were asked for,
 * and one that fails doesn't hold up the next.
 */
export function turns(): <T>(task: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => {});
    return result;
  };
}

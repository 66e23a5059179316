export class TimeoutError extends Error {
  override name = 'TimeoutError';
}

/**
 * Runs a task with a time limit. The task gets its own signal, which is aborted when the time is up or when the
 * caller's signal is aborted. Later results of the task are ignored.
 */
export async function raceWithTimeoutAndAbort<T>(
  task: (signal: AbortSignal) => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<T> {
  const createAbortError = () => Object.assign(new Error('Aborted'), { name: 'AbortError' });
  if (signal?.aborted) throw createAbortError();

  const taskController = new AbortController();
  let stop: (error: Error) => void = () => {};
  const stopped = new Promise<never>((_, reject) => {
    stop = (error) => {
      reject(error);
      taskController.abort();
    };
  });
  const abort = () => stop(createAbortError());
  signal?.addEventListener('abort', abort);
  const timer = setTimeout(() => stop(new TimeoutError('Timed out')), timeoutMs);
  try {
    return await Promise.race([stopped, task(taskController.signal)]);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}

export class TimeoutError extends Error {
  override name = 'TimeoutError';
}

/** Runs a task until the time limit is reached or `signal` is aborted. The task's own signal is then aborted too. */
export async function raceWithTimeoutAndAbort<T>(
  task: (signal: AbortSignal) => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<T> {
  const createAbortError = () => Object.assign(new Error('Aborted'), { name: 'AbortError' });
  if (signal?.aborted) throw createAbortError();

  const taskController = new AbortController();
  let stopTask: (error: Error) => void = () => {};
  const stopPromise = new Promise<never>((_, reject) => {
    stopTask = (error) => {
      reject(error);
      taskController.abort();
    };
  });
  const abort = () => stopTask(createAbortError());
  signal?.addEventListener('abort', abort);
  const timer = setTimeout(() => stopTask(new TimeoutError('Timed out')), timeoutMs);
  try {
    return await Promise.race([stopPromise, task(taskController.signal)]);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}

/**
 * Limits how long an asynchronous task may run. The task races against a promise that can only
 * reject, so the caller gets the error on time even if the task ignores its abort signal.
 */
export class TimeoutError extends Error {
  override name = 'TimeoutError';
}

/** Runs a task. Stops it if it takes too long or if `signal` is aborted. */
export async function raceWithTimeoutAndAbort<T>(
  task: (signal: AbortSignal) => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<T> {
  const createAbortError = () => Object.assign(new Error('Aborted'), { name: 'AbortError' });
  if (signal?.aborted) throw createAbortError();

  const taskController = new AbortController();
  let stopTask: (error: Error) => void = () => {};
  const stoppedTaskPromise = new Promise<never>((_, reject) => {
    stopTask = (error) => {
      // Rejects before aborting, so that the race ends with this error and not with one that the
      // task throws when it is aborted.
      reject(error);
      taskController.abort();
    };
  });
  const abort = () => stopTask(createAbortError());
  signal?.addEventListener('abort', abort);
  const timer = setTimeout(() => stopTask(new TimeoutError('Timed out')), timeoutMs);
  try {
    return await Promise.race([stoppedTaskPromise, task(taskController.signal)]);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}

export class TimeoutError extends Error {
  override name = 'TimeoutError';
}

/**
 * Runs a task that must not take longer than that. The task gets a signal of its own, which fires when its time is up and
 * when the caller's signal does; what comes of it after that counts no more.
 */
export async function raceWithTimeoutAndAbort<T>(
  task: (signal: AbortSignal) => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<T> {
  const aborted = () => Object.assign(new Error('Aborted'), { name: 'AbortError' });
  if (signal?.aborted) throw aborted();

  const inner = new AbortController();
  let stop: (error: Error) => void = () => {};
  const stopped = new Promise<never>((_, reject) => {
    stop = (error) => {
      reject(error);
      inner.abort();
    };
  });
  const abort = () => stop(aborted());
  signal?.addEventListener('abort', abort);
  const timer = setTimeout(() => stop(new TimeoutError('Timed out')), timeoutMs);
  try {
    return await Promise.race([stopped, task(inner.signal)]);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}

import { minBodyLength } from './bodyLength';
import { fetchUncached } from './fetchUncached';

export interface RequestOptions {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  signal?: AbortSignal;
  /** 'error' makes the request fail instead of following a redirect. */
  redirect?: 'follow' | 'error';
  /** 'omit' means that cookies are neither sent nor stored. */
  credentials?: 'omit';
  /** The time limit for reading the body. It starts when text() or bytes() is called. */
  bodyTimeoutMs?: number;
}

export interface Reply {
  status: number;
  headers: { get(name: string): string | null };
  /** Rejects if the text is longer than `limit` characters, without loading the rest of it. */
  text(limit?: number): Promise<string>;
  bytes(): Promise<Uint8Array>;
}

/**
 * Resolves when the status and headers have arrived. If `signal` is aborted, the request or the reading of its body
 * rejects with an "AbortError". If reading the body takes longer than `bodyTimeoutMs`, it rejects with a
 * "TimeoutError". All other errors are connection errors.
 */
export async function request(url: string, options: RequestOptions = {}): Promise<Reply> {
  const { signal, bodyTimeoutMs, body, ...init } = options;
  const controller = new AbortController();
  let rejectStopped: (error: Error) => void = () => {};
  // Platforms report an abort late or with different errors, so this promise rejects instead.
  const stopped = new Promise<never>((_, reject) => {
    rejectStopped = reject;
  });
  stopped.catch(() => {});
  const stop = (name: string, message: string) => {
    rejectStopped(Object.assign(new Error(message), { name }));
    controller.abort();
  };

  const abort = () => stop('AbortError', 'The request was aborted.');
  if (signal?.aborted) abort();
  signal?.addEventListener('abort', abort);
  const removeAbortListener = () => signal?.removeEventListener('abort', abort);

  const readWithTimeout = async <T>(readBody: () => Promise<T>): Promise<T> => {
    const onTimeout = () => stop('TimeoutError', 'The reply took too long.');
    const timer = bodyTimeoutMs === undefined ? undefined : setTimeout(onTimeout, bodyTimeoutMs);
    try {
      return await Promise.race([stopped, readBody()]);
    } finally {
      clearTimeout(timer);
      removeAbortListener();
    }
  };

  try {
    const responsePromise = fetchUncached(url, {
      ...init,
      body: body as BodyInit | undefined,
      signal: controller.signal,
    });
    const response = await Promise.race([stopped, responsePromise]);
    return {
      status: response.status,
      headers: response.headers,
      text: (limit) =>
        readWithTimeout(() => (limit === undefined ? response.text() : readTextUpTo(limit, response))),
      bytes: () => readWithTimeout(() => readAllBytes(response)),
    };
  } catch (error) {
    removeAbortListener();
    throw error;
  }
}

async function readAllBytes(response: Response): Promise<Uint8Array> {
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (bytes.length < minBodyLength(response.headers)) throw new Error('The connection was lost.');
  return bytes;
}

async function readTextUpTo(limit: number, response: Response): Promise<string> {
  const createTooLongError = () => new Error(`The reply is longer than ${limit} characters.`);
  const reader = response.body?.getReader();
  if (!reader) return '';
  const chunks: Uint8Array[] = [];
  let size = 0;
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    chunks.push(next.value);
    size += next.value.length;
    // A character (UTF-16 unit) has at most three bytes in UTF-8.
    if (size > limit * 3) {
      reader.cancel().catch(() => {});
      throw createTooLongError();
    }
  }
  const bytes = new Uint8Array(size);
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  const text = new TextDecoder().decode(bytes);
  if (text.length > limit) throw createTooLongError();
  return text;
}

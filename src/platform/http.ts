import { getMinBodyLength } from './bodyLength';
import { fetchUncached } from './fetchUncached';

export interface RequestOptions {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  signal?: AbortSignal;
  /** 'error' means that the request fails if the server redirects it. */
  redirect?: 'follow' | 'error';
  /** 'omit' means that cookies are neither sent nor stored. */
  credentials?: 'omit';
  /** The time limit for loading the content of the reply. */
  bodyTimeoutMs?: number;
}

export interface Reply {
  status: number;
  headers: { get(name: string): string | null };
  /** Returns the reply as text. Rejects if it is longer than `maxLength` characters. */
  text(maxLength?: number): Promise<string>;
  bytes(): Promise<Uint8Array>;
}

/** Sends a request to a server. */
export async function request(url: string, options: RequestOptions = {}): Promise<Reply> {
  const { signal, bodyTimeoutMs, body, ...init } = options;
  const abortController = new AbortController();
  let rejectStoppedRequest: (error: Error) => void = () => {};
  // This promise rejects when the request is canceled or takes too long.
  const stoppedRequestPromise = new Promise<never>((_, reject) => {
    rejectStoppedRequest = reject;
  });
  stoppedRequestPromise.catch(() => {});
  const stopRequest = (name: string, message: string) => {
    rejectStoppedRequest(Object.assign(new Error(message), { name }));
    abortController.abort();
  };

  const abortRequest = () => stopRequest('AbortError', 'The request was aborted.');
  if (signal?.aborted) abortRequest();
  signal?.addEventListener('abort', abortRequest);
  const removeAbortListener = () => signal?.removeEventListener('abort', abortRequest);

  const readWithTimeout = async <T>(readBody: () => Promise<T>): Promise<T> => {
    const onTimeout = () => stopRequest('TimeoutError', 'The reply took too long.');
    const bodyTimeoutTimer = bodyTimeoutMs === undefined ? undefined : setTimeout(onTimeout, bodyTimeoutMs);
    try {
      return await Promise.race([stoppedRequestPromise, readBody()]);
    } finally {
      clearTimeout(bodyTimeoutTimer);
      removeAbortListener();
    }
  };

  try {
    const responsePromise = fetchUncached(url, {
      ...init,
      body: body as BodyInit | undefined,
      signal: abortController.signal,
    });
    const response = await Promise.race([stoppedRequestPromise, responsePromise]);
    return {
      status: response.status,
      headers: response.headers,
      text: (maxLength) =>
        readWithTimeout(() =>
          maxLength === undefined ? response.text() : readTextUpTo(maxLength, response),
        ),
      bytes: () => readWithTimeout(() => readAllBytes(response)),
    };
  } catch (error) {
    removeAbortListener();
    throw error;
  }
}

async function readAllBytes(response: Response): Promise<Uint8Array> {
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (bytes.length < getMinBodyLength(response.headers)) throw new Error('The connection was lost.');
  return bytes;
}

async function readTextUpTo(maxLength: number, response: Response): Promise<string> {
  const createTooLongError = () => new Error(`The reply is longer than ${maxLength} characters.`);
  const reader = response.body?.getReader();
  if (!reader) return '';
  const chunks: Uint8Array[] = [];
  let byteCount = 0;
  for (let nextChunk = await reader.read(); !nextChunk.done; nextChunk = await reader.read()) {
    chunks.push(nextChunk.value);
    byteCount += nextChunk.value.length;
    // A character has at most 3 bytes, so this text is certainly too long.
    if (byteCount > maxLength * 3) {
      reader.cancel().catch(() => {});
      throw createTooLongError();
    }
  }
  const bytes = new Uint8Array(byteCount);
  let byteOffset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, byteOffset);
    byteOffset += chunk.length;
  }
  const text = new TextDecoder().decode(bytes);
  if (text.length > maxLength) throw createTooLongError();
  return text;
}

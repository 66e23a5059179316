import { minBodyLength } from './bodyLength';
import { fetchUncached } from './fetchUncached';

export interface RequestOptions {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  signal?: AbortSignal;
  /** 'error': a redirect fails the request instead of being followed. */
  redirect?: 'follow' | 'error';
  /** 'omit': no cookies are sent or kept. */
  credentials?: 'omit';
  /** How long reading the body may take, counted from the call that reads it. */
  bodyTimeoutMs?: number;
}

export interface Reply {
  status: number;
  headers: { get(name: string): string | null };
  /** Rejects when the text is longer than `limit` characters, without loading much more than that. */
  text(limit?: number): Promise<string>;
  bytes(): Promise<Uint8Array>;
}

/**
 * Resolves as soon as the status and headers are here. After `signal` fires, the request or the reading of its
 * body rejects with an error named "AbortError", after `bodyTimeoutMs` with one named "TimeoutError"; every
 * other rejection is a failure of the connection.
 */
export async function request(url: string, options: RequestOptions = {}): Promise<Reply> {
  const { signal, bodyTimeoutMs, body, ...init } = options;
  const controller = new AbortController();
  let fail: (error: Error) => void = () => {};
  // Platforms report an abort in their own ways, or late: this promise decides instead.
  const stopped = new Promise<never>((_, reject) => {
    fail = reject;
  });
  stopped.catch(() => {});
  const stop = (name: string, message: string) => {
    fail(Object.assign(new Error(message), { name }));
    controller.abort();
  };

  const abort = () => stop('AbortError', 'The request was aborted.');
  if (signal?.aborted) abort();
  signal?.addEventListener('abort', abort);
  const done = () => signal?.removeEventListener('abort', abort);

  const read = async <T>(reading: () => Promise<T>): Promise<T> => {
    const late = () => stop('TimeoutError', 'The reply took too long.');
    const timer = bodyTimeoutMs === undefined ? undefined : setTimeout(late, bodyTimeoutMs);
    try {
      return await Promise.race([stopped, reading()]);
    } finally {
      clearTimeout(timer);
      done();
    }
  };

  try {
    const sent = fetchUncached(url, {
      ...init,
      body: body as BodyInit | undefined,
      signal: controller.signal,
    });
    const response = await Promise.race([stopped, sent]);
    return {
      status: response.status,
      headers: response.headers,
      text: (limit) => read(() => (limit === undefined ? response.text() : textWithin(limit, response))),
      bytes: () => read(() => wholeBody(response)),
    };
  } catch (error) {
    done();
    throw error;
  }
}

async function wholeBody(response: Response): Promise<Uint8Array> {
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (bytes.length < minBodyLength(response.headers)) throw new Error('The connection broke off.');
  return bytes;
}

async function textWithin(limit: number, response: Response): Promise<string> {
  const tooLong = () => new Error(`The reply is longer than ${limit} characters.`);
  const reader = response.body?.getReader();
  if (!reader) return '';
  const pieces: Uint8Array[] = [];
  let size = 0;
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    pieces.push(next.value);
    size += next.value.length;
    // One character takes at most three bytes.
    if (size > limit * 3) {
      reader.cancel().catch(() => {});
      throw tooLong();
    }
  }
  const bytes = new Uint8Array(size);
  let end = 0;
  for (const piece of pieces) {
    bytes.set(piece, end);
    end += piece.length;
  }
  const text = new TextDecoder().decode(bytes);
  if (text.length > limit) throw tooLong();
  return text;
}

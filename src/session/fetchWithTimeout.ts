type Fetch = typeof fetch;

/**
 * A fetch whose deadline covers the whole reply, body included. The backend's client holds its lock while it
 * waits for the sign-in service: one stalled reply would hold up every later sign-in and sign-out.
 */
export const createBoundedFetch =
  (send: Fetch, timeoutMs = 10_000): Fetch =>
  async (input, init) => {
    const callers = init?.signal ?? (input instanceof Request ? input.signal : null);
    const ours = new AbortController();
    let authPhase: 'request' | 'body' = 'request';
    let interrupt: (reason: 'caller' | 'deadline') => void = () => {};
    const interrupted = new Promise<never>((_, reject) => {
      interrupt = (authFailureReason) => {
        const error = new Error('Authentication request was interrupted. Please try again.');
        reject(Object.assign(error, { name: 'AbortError', authPhase, authFailureReason }));
        ours.abort();
      };
    });

    const exchange = async () => {
      const reply = await send(input, { ...init, signal: ours.signal });
      if ([204, 205, 304].includes(reply.status)) return reply;
      authPhase = 'body';
      const { status, statusText, headers } = reply;
      return new Response(await reply.text(), { status, statusText, headers });
    };

    const cancel = () => interrupt('caller');
    if (callers?.aborted) cancel();
    callers?.addEventListener('abort', cancel, { once: true });
    const timer = setTimeout(() => interrupt('deadline'), timeoutMs);
    try {
      return await Promise.race(callers?.aborted ? [interrupted] : [interrupted, exchange()]);
    } finally {
      clearTimeout(timer);
      callers?.removeEventListener('abort', cancel);
    }
  };

/** Sends requests to addresses below `base` one way, and all others another way. */
export function routeByBaseUrl(base: string, there: Fetch, elsewhere: Fetch): Fetch {
  const prefix = `${new URL(base).href.replace(/\/$/, '')}/`;
  return (input, init) => {
    const address = new URL(input instanceof Request ? input.url : String(input)).href;
    return (address.startsWith(prefix) ? there : elsewhere)(input, init);
  };
}

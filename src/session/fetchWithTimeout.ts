type Fetch = typeof fetch;

/** Cancels requests that take too long, including the time for reading the reply. */
export const fetchWithTimeout =
  (send: Fetch, timeoutMs = 10_000): Fetch =>
  async (input, init) => {
    const callerSignal = init?.signal ?? (input instanceof Request ? input.signal : null);
    const controller = new AbortController();
    let authPhase: 'request' | 'body' = 'request';
    let interruptRequest: (reason: 'caller' | 'deadline') => void = () => {};
    const interruptionPromise = new Promise<never>((_, reject) => {
      interruptRequest = (authFailureReason) => {
        const error = new Error('Authentication request was interrupted. Please try again.');
        reject(Object.assign(error, { name: 'AbortError', authPhase, authFailureReason }));
        controller.abort();
      };
    });

    const fetchReply = async () => {
      const reply = await send(input, { ...init, signal: controller.signal });
      if ([204, 205, 304].includes(reply.status)) return reply;
      authPhase = 'body';
      const { status, statusText, headers } = reply;
      return new Response(await reply.text(), { status, statusText, headers });
    };

    const cancel = () => interruptRequest('caller');
    if (callerSignal?.aborted) cancel();
    callerSignal?.addEventListener('abort', cancel, { once: true });
    const timer = setTimeout(() => interruptRequest('deadline'), timeoutMs);
    try {
      return await Promise.race(
        callerSignal?.aborted ? [interruptionPromise] : [interruptionPromise, fetchReply()],
      );
    } finally {
      clearTimeout(timer);
      callerSignal?.removeEventListener('abort', cancel);
    }
  };

/** Sends requests with `sendToBase` if their URL starts with `base`, and all others with `sendElsewhere`. */
export function routeByBaseUrl(base: string, sendToBase: Fetch, sendElsewhere: Fetch): Fetch {
  const baseUrlPrefix = `${new URL(base).href.replace(/\/$/, '')}/`;
  return (input, init) => {
    const url = new URL(input instanceof Request ? input.url : String(input)).href;
    return (url.startsWith(baseUrlPrefix) ? sendToBase : sendElsewhere)(input, init);
  };
}

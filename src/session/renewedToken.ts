import type { HttpTransport } from './apiClient';
import { outOfReach } from './outOfReach';

/** Below the deadline of a request, so that one that waits is still answered. */
const PATIENCE_MS = 8_000;

/** Null: there is none, and the server may say so. */
let renewal: { old: string; renewed: Promise<string | null> } | null = null;

/**
 * Most people open the app after more than an hour, when their access token is over. They needn't wait for another one;
 * only what the app asks of the server with the old one does.
 */
export function awaitRenewal(old: string, renewed: Promise<string | null>): void {
  const noAnswer = new Promise<null>((resolve) => {
    setTimeout(() => resolve(null), PATIENCE_MS);
  });
  const settled = Promise.race([renewed.catch(() => null), outOfReach.then(() => null), noAnswer]);
  renewal = { old: `Bearer ${old}`, renewed: settled };
}

export const withRenewedToken =
  (send: HttpTransport): HttpTransport =>
  async (url, options) => {
    const { headers } = options ?? {};
    if (!renewal || headers?.authorization !== renewal.old) return send(url, options);
    const token = await renewal.renewed;
    return send(
      url,
      token ? { ...options, headers: { ...headers, authorization: `Bearer ${token}` } } : options,
    );
  };

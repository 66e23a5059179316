import type { HttpTransport } from './apiClient';
import { outOfReach } from './outOfReach';
import type { AuthSession } from './useAuth';

/** Below the deadline of a request, so that one that waits is still answered. */
const PATIENCE_MS = 8_000;

/** Gives null where no new token came: then the server may refuse the old one. */
let renewal: { old: string; renewed: Promise<string | null> } | null = null;

/**
 * Most people open the app after more than an hour, when their access token is over. They needn't wait for another one;
 * only what the app asks of the server with the old one does.
 */
export function awaitRenewal(old: AuthSession, renewed: Promise<AuthSession | null>): void {
  // In another tab, somebody else may have signed in meanwhile: nothing of one person goes out in the other's name.
  const token = renewed.then((session) => (session?.user.id === old.user.id ? session.access_token : null));
  const noAnswer = new Promise<null>((resolve) => {
    setTimeout(() => resolve(null), PATIENCE_MS);
  });
  const settled = Promise.race([token.catch(() => null), outOfReach.then(() => null), noAnswer]);
  renewal = { old: `Bearer ${old.access_token}`, renewed: settled };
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

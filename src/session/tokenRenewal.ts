import { isForeground } from '@/src/platform/device';
import type { HttpTransport } from './apiClient';
import { needsRenewal } from './needsRenewal';
import { waitForSignInOutage } from './signInOutage';
import type { AuthSession } from './useAuth';

/** How long a request waits for a new token. This is shorter than the timeout of the request itself. */
const RENEWAL_TIMEOUT_MS = 8_000;

/** The access token to renew before its next use. `getNewToken` returns null if no renewal is needed or possible. */
let renewableToken: { authorization: string; getNewToken(): Promise<string | null> | null } | null = null;

/**
 * Renews an expired access token before the next request that uses it. Returns a function that starts the renewal
 * immediately.
 */
export function renewTokenBeforeUse(
  session: AuthSession,
  renew: () => Promise<AuthSession | null>,
): () => void {
  const { access_token, user } = session;
  const requestNewToken = async () => {
    const newSession = await renew();
    // In a browser, another user may have signed in in another tab. That user's token must not be used.
    return newSession?.user.id === user.id ? newSession.access_token : null;
  };

  let pendingRenewal: Promise<string | null> | null = null;
  const startRenewal = () => {
    if (needsRenewal(session)) pendingRenewal ??= withTimeout(requestNewToken());
  };
  renewableToken = {
    authorization: `Bearer ${access_token}`,
    getNewToken() {
      // The renewal starts only in the foreground, because the device may have no connection in the background.
      if (isForeground()) startRenewal();
      return pendingRenewal;
    },
  };
  return startRenewal;
}

function withTimeout(token: Promise<string | null>): Promise<string | null> {
  const timeout = new Promise<null>((resolve) => {
    setTimeout(() => resolve(null), RENEWAL_TIMEOUT_MS);
  });
  return Promise.race([token.catch(() => null), waitForSignInOutage().then(() => null), timeout]);
}

export const withRenewedToken =
  (send: HttpTransport): HttpTransport =>
  async (url, options) => {
    const { headers } = options ?? {};
    const token =
      headers?.authorization === renewableToken?.authorization ? await renewableToken?.getNewToken() : null;
    return send(
      url,
      token ? { ...options, headers: { ...headers, authorization: `Bearer ${token}` } } : options,
    );
  };

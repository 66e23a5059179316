import { isForeground } from '@/src/platform/device';
import type { HttpTransport } from './apiClient';
import { needsRenewal } from './needsRenewal';
import { waitForSignInOutage } from './signInOutage';
import type { AuthSession } from './useAuth';

/** The longest time that a request waits for a new token. */
const RENEWAL_TIMEOUT_MS = 8_000;

/** The access token that will be renewed when it expires. */
let renewableToken: { authorization: string; getNewToken(): Promise<string | null> | null } | null = null;

/** Renews the access token when a request needs it and it has expired. */
export function renewTokenBeforeUse(
  session: AuthSession,
  renew: () => Promise<AuthSession | null>,
): () => void {
  const { access_token, user } = session;
  const requestNewToken = async () => {
    const newSession = await renew();
    // Another user may have signed in meanwhile. That user's token must not be used.
    return newSession?.user.id === user.id ? newSession.access_token : null;
  };

  let pendingRenewal: Promise<string | null> | null = null;
  const startRenewal = () => {
    if (needsRenewal(session)) pendingRenewal ??= withTimeout(requestNewToken());
  };
  renewableToken = {
    authorization: `Bearer ${access_token}`,
    getNewToken() {
      // Tokens aren't renewed in the background, because the device may be offline there.
      if (isForeground()) startRenewal();
      return pendingRenewal;
    },
  };
  return startRenewal;
}

function withTimeout(token: Promise<string | null>): Promise<string | null> {
  const timeoutPromise = new Promise<null>((resolve) => {
    setTimeout(() => resolve(null), RENEWAL_TIMEOUT_MS);
  });
  return Promise.race([token.catch(() => null), waitForSignInOutage().then(() => null), timeoutPromise]);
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

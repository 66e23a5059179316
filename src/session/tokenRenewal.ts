import { isForeground } from '@/src/platform/device';
import type { HttpTransport } from './apiClient';
import { needsRenewal } from './needsRenewal';
import { nextSignInOutage } from './signInOutage';
import type { AuthSession } from './useAuth';

/** Below the deadline of a request, so that one that waits is still answered. */
const PATIENCE_MS = 8_000;

/** `renewed` gives null where no new token is needed, or none came: then the server may refuse the old one. */
let watched: { authorization: string; renewed(): Promise<string | null> | null } | null = null;

/**
 * Most people open the app, or come back to it, after more than an hour, when their access token is over. They needn't
 * wait for another one; only what the app asks of the server with the old one does, once. Gives the way to have the token
 * renewed before anybody asks.
 */
export function renewBeforeUse(session: AuthSession, renew: () => Promise<AuthSession | null>): () => void {
  const { access_token, user } = session;
  const newToken = async () => {
    const next = await renew();
    // In another tab, somebody else may have signed in meanwhile: nothing of one person goes out in the other's name.
    return next?.user.id === user.id ? next.access_token : null;
  };

  let renewal: Promise<string | null> | null = null;
  const begin = () => {
    if (needsRenewal(session)) renewal ??= inTime(newToken());
  };
  watched = {
    authorization: `Bearer ${access_token}`,
    renewed() {
      // Out of sight there may be no connection, which says nothing about the moment of coming back.
      if (isForeground()) begin();
      return renewal;
    },
  };
  return begin;
}

function inTime(token: Promise<string | null>): Promise<string | null> {
  const noAnswer = new Promise<null>((resolve) => {
    setTimeout(() => resolve(null), PATIENCE_MS);
  });
  return Promise.race([token.catch(() => null), nextSignInOutage().then(() => null), noAnswer]);
}

export const withRenewedToken =
  (send: HttpTransport): HttpTransport =>
  async (url, options) => {
    const { headers } = options ?? {};
    const token = headers?.authorization === watched?.authorization ? await watched?.renewed() : null;
    return send(
      url,
      token ? { ...options, headers: { ...headers, authorization: `Bearer ${token}` } } : options,
    );
  };

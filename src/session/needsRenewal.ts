import type { AuthSession } from './useAuth';

/** The backend's client renews what ends sooner than this. */
const ALMOST_OVER_SECONDS = 120;

/**
 * Whether the session's token is over, or may be. Should it last longer than when it came, the phone's clock was set back
 * meanwhile, and nobody knows how old the token is.
 */
export function needsRenewal({ expires_at, expires_in }: AuthSession): boolean {
  const left = expires_at! - Date.now() / 1000;
  return left < ALMOST_OVER_SECONDS || left > expires_in! + 60;
}

import type { AuthSession } from './useAuth';

/** Tokens are renewed this many seconds before they expire. */
const RENEWAL_MARGIN_SECONDS = 120;

/** Returns true if the access token has expired or will expire soon. */
export function needsRenewal({ expires_at, expires_in }: AuthSession): boolean {
  const secondsLeft = expires_at! - Date.now() / 1000;
  return secondsLeft < RENEWAL_MARGIN_SECONDS || secondsLeft > expires_in! + 60;
}

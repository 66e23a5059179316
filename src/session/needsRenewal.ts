import type { AuthSession } from './useAuth';

/** A token that expires within this time is renewed. */
const RENEWAL_MARGIN_SECONDS = 120;

/** Returns true if the access token has expired or expires soon, or if the device's clock was set back. */
export function needsRenewal({ expires_at, expires_in }: AuthSession): boolean {
  const secondsLeft = expires_at! - Date.now() / 1000;
  return secondsLeft < RENEWAL_MARGIN_SECONDS || secondsLeft > expires_in! + 60;
}

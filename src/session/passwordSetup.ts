import type { AuthSession } from './useAuth';

/** In the user's metadata: true until the account has its first password. */
export const passwordSetupMetadataKey = 'password_setup_required';

const isOwner = (session: AuthSession | null, owner: string | null) =>
  owner !== null && session?.user.id === owner;

export const requiresPasswordSetup = (session: AuthSession | null, pendingOwner: string | null = null) =>
  session?.user.user_metadata?.[passwordSetupMetadataKey] === true || isOwner(session, pendingOwner);

export const requiresPasswordReset = isOwner;

/** The server refuses an account without a password. */
export function isPasswordSetupRequiredError(error: {
  status?: unknown;
  message?: unknown;
  details?: unknown;
}) {
  return error.status === 403 && /password setup required/i.test(`${error.message} ${jsonOf(error.details)}`);
}

function jsonOf(value: unknown) {
  try {
    return JSON.stringify(value);
  } catch {
    return '';
  }
}

/** What a new password is for: the held session, a phone number proven before there is one, or nothing. */
export function createPasswordMode(person: {
  sessionRequiresSetup: boolean;
  hasSession: boolean;
  phoneVerified: boolean;
}): 'session' | 'phone' | 'none' {
  if (person.sessionRequiresSetup) return 'session';
  return person.phoneVerified && !person.hasSession ? 'phone' : 'none';
}

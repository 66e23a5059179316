import type { AuthSession } from './useAuth';

/** The name of the setting that is true until the user has set a first password. */
export const passwordSetupMetadataKey = 'password_setup_required';

const isSessionOfUser = (session: AuthSession | null, owner: string | null) =>
  owner !== null && session?.user.id === owner;

export const requiresPasswordSetup = (session: AuthSession | null, pendingOwner: string | null = null) =>
  session?.user.user_metadata?.[passwordSetupMetadataKey] === true || isSessionOfUser(session, pendingOwner);

export const requiresPasswordReset = isSessionOfUser;

/** Returns true if the server reports that the account has no password yet. */
export function isPasswordSetupRequiredError(error: {
  status?: unknown;
  message?: unknown;
  details?: unknown;
}) {
  return error.status === 403 && /password setup required/i.test(`${error.message} ${toJson(error.details)}`);
}

function toJson(value: unknown) {
  try {
    return JSON.stringify(value);
  } catch {
    return '';
  }
}

/**
 * Returns who must set a password: a signed-in user ("session"), a user with a verified phone number ("phone"), or
 * nobody ("none").
 */
export function createPasswordMode(user: {
  sessionRequiresSetup: boolean;
  hasSession: boolean;
  phoneVerified: boolean;
}): 'session' | 'phone' | 'none' {
  if (user.sessionRequiresSetup) return 'session';
  return user.phoneVerified && !user.hasSession ? 'phone' : 'none';
}

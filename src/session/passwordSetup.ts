import type { AuthSession } from './useAuth';

/** The name of a field in the user's metadata. The field is true until the user has set a first password. */
export const passwordSetupMetadataKey = 'password_setup_required';

const isSessionOfUser = (session: AuthSession | null, owner: string | null) =>
  owner !== null && session?.user.id === owner;

export const requiresPasswordSetup = (session: AuthSession | null, pendingOwner: string | null = null) =>
  session?.user.user_metadata?.[passwordSetupMetadataKey] === true || isSessionOfUser(session, pendingOwner);

export const requiresPasswordReset = isSessionOfUser;

/** Returns true if the server has rejected a request because the account has no password yet. */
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
 * Returns "session" if the signed-in user must set a password, "phone" if the user has verified a phone number without
 * signing in, and otherwise "none".
 */
export function createPasswordMode(user: {
  sessionRequiresSetup: boolean;
  hasSession: boolean;
  phoneVerified: boolean;
}): 'session' | 'phone' | 'none' {
  if (user.sessionRequiresSetup) return 'session';
  return user.phoneVerified && !user.hasSession ? 'phone' : 'none';
}

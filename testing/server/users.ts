/*
 * Creates users and checks their passwords, verification codes and session tokens, keeping all
 * state in `Tables`. A session row holds the current refresh token and the one before it, while
 * access tokens are signed and not stored. `startSession` and `refreshSession` both build their
 * reply with `createSessionReply`, and `readAccessToken` turns the access token back into a user.
 * `sendVerificationCode` and `checkVerificationCode` must be called with the same id.
 */
import { randomBytes, randomInt, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto';
import { defaultGuestCategories } from '@/src/ledger/guestFinance';
import { passwordMeetsRules } from '@/src/session/passwordRules';
import { RequestError, type ServerCall } from './routing';
import { readToken, signToken } from './signedTokens';
import type { Tables, User } from './tables';

export const needsPasswordSetup = (user: User) => user.metadata.password_setup_required === true;

export const isEmailAddress = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(value);

/**
 * Allows 8 to 15 digits after the plus sign, the first of them not zero. `+84912345678` has 11 and
 * passes.
 */
export const isPhoneNumber = (value: unknown): value is string =>
  typeof value === 'string' && /^\+[1-9]\d{7,14}$/.test(value);

/**
 * Compares exactly, so callers must normalize the value first, for example by lower-casing an
 * email.
 */
export const findUser = (tables: Tables, field: 'email' | 'phone', value: string) =>
  tables.all('people').find((user) => user[field] === value);

/** Adds a user with an empty profile and the built-in categories. */
export function addUser(tables: Tables, fields: Partial<User>): User {
  // `fields` comes last so that callers can override any default. The id is read from the finished
  // object for the same reason.
  const user: User = {
    id: randomUUID(),
    email: null,
    phone: null,
    password: null,
    metadata: {},
    staff: false,
    createdAt: new Date().toISOString(),
    ...fields,
  };
  const { id, createdAt } = user;
  // Profile and preferences use the user's id as their row id, which limits each user to one of
  // both.
  const ownerFields = { id, userId: id };
  tables.put('people', user);
  tables.put('profiles', {
    ...ownerFields,
    displayName: '',
    avatarUrl: null,
    locale: 'vi',
    timezone: 'Asia/Ho_Chi_Minh',
  });
  tables.put('user_preferences', {
    ...ownerFields,
    persona: '',
    goal: '',
    currencyCode: 'VND',
    hideBalance: false,
    onboardingCompleted: false,
  });
  for (const category of defaultGuestCategories()) {
    // `Tables` keys rows by id alone, so each user's copy of a built-in category needs a fresh id
    // to not overwrite another's.
    const idAndTimes = { id: randomUUID(), userId: id, createdAt, updatedAt: createdAt };
    tables.put('categories', { ...category, ...idAndTimes });
  }
  return user;
}

// A fast hash is safe enough, because these accounts contain only test data.
const deriveHash = (password: string, salt: string) => scryptSync(password, salt, 32, { N: 1024 });

export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString('hex');
  // Both parts are hex and can't contain a colon, so `hasPassword` can split the text there.
  return `${salt}:${deriveHash(password, salt).toString('hex')}`;
}

export function hasPassword(user: User | undefined, password: unknown): user is User {
  if (!user?.password || typeof password !== 'string') return false;
  const [salt = '', hash = ''] = user.password.split(':');
  // `timingSafeEqual` throws if the lengths differ. Both sides have 32 bytes as long as
  // `deriveHash` keeps the length used for stored hashes.
  return timingSafeEqual(deriveHash(password, salt), Buffer.from(hash, 'hex'));
}

/** Returns the hash of a new password. Throws if the password is too weak. */
export function hashNewPassword(password: unknown, errorStatus: number): string {
  if (typeof password === 'string' && passwordMeetsRules(password)) return hashPassword(password);
  throw new RequestError(errorStatus, 'The password is too weak.', 'weak_password');
}

/** Signs the user in and returns the new session. */
export function startSession(call: Pick<ServerCall, 'tables' | 'settings'>, user: User) {
  // The id is made first because the refresh token contains it.
  const id = randomUUID();
  const tokens = { refreshToken: createRefreshToken(id), previousToken: null };
  const session = { id, userId: user.id, ...tokens, signedInAt: Date.now() };
  return createSessionReply(call, call.tables.put('sessions', session).refreshToken, user, id);
}

/**
 * A UUID has no dot, so `refreshSession` gets the session id back from the text before the first
 * one.
 */
const createRefreshToken = (sessionId: string) => `${sessionId}.${randomBytes(16).toString('hex')}`;

export function refreshSession(call: ServerCall, token: unknown) {
  const { tables } = call;
  const session = typeof token === 'string' ? tables.get('sessions', token.split('.')[0]!) : undefined;
  const user = session && tables.get('people', session.userId);
  if (!user) throw new RequestError(400, 'Invalid Refresh Token', 'refresh_token_not_found');

  // Say a session starts with token A. Using A stores B as current and A as previous; using A
  // again returns B without making a new token. Once B is used, C is current and B previous, so A
  // matches neither and ends the session.
  if (token === session.refreshToken) {
    const refreshToken = createRefreshToken(session.id);
    tables.put('sessions', { ...session, refreshToken, previousToken: session.refreshToken });
    return createSessionReply(call, refreshToken, user, session.id);
  }
  // Accepts the previous token too, because the app may not have received the new one.
  if (token === session.previousToken)
    return createSessionReply(call, session.refreshToken, user, session.id);
  // An old token may have been stolen, so the session ends.
  tables.remove('sessions', session.id);
  // Returned instead of thrown, because a throw inside `Tables.atomically` would bring the removed
  // session back.
  return new RequestError(400, 'Invalid Refresh Token: Already Used', 'refresh_token_already_used');
}

function createSessionReply(
  { tables, settings }: Pick<ServerCall, 'tables' | 'settings'>,
  refreshToken: string,
  user: User,
  sessionId: string,
) {
  const { accessTokenSeconds } = settings;
  const claims = { for: 'access', sub: user.id, session_id: sessionId, role: 'authenticated' };
  return {
    access_token: signToken(tables.secret, claims, accessTokenSeconds),
    refresh_token: refreshToken,
    token_type: 'bearer',
    expires_in: accessTokenSeconds,
    expires_at: Math.floor(Date.now() / 1000) + accessTokenSeconds,
    user: createUserReply(user),
  };
}

/** Returns the user in the format of the Supabase client. */
export const createUserReply = ({ id, email, phone, metadata, createdAt }: User) => ({
  id,
  aud: 'authenticated',
  role: 'authenticated',
  email: email ?? '',
  phone: phone?.slice(1) ?? '',
  user_metadata: metadata,
  app_metadata: { provider: email ? 'email' : 'phone' },
  created_at: createdAt,
});

/** Returns the user and the session for an access token, or null if the token is invalid. */
export function readAccessToken(tables: Tables, token: unknown) {
  const claims = readToken(tables.secret, 'access', token);
  // A valid token whose user has been deleted gives null as well.
  const user = claims && tables.get('people', String(claims.sub));
  // `exp` is in seconds; the result is in milliseconds, like `Date.now()`.
  return user ? { user, sessionId: String(claims.session_id), expiresAt: Number(claims.exp) * 1000 } : null;
}

const CODE_LIFETIME_MS = 300_000;

/** Sends a verification code with six digits. Earlier codes become invalid. */
export function sendVerificationCode({ tables, deliverCode }: ServerCall, id: string, to: string): void {
  // The upper bound is exclusive, so the number is at most 999999. Padding turns 42 into `000042`.
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  // Writing to the same id replaces the earlier code and resets the tries to five.
  tables.put('codes', { id, to, code, expiresAt: Date.now() + CODE_LIFETIME_MS, triesLeft: 5 });
  deliverCode(to, code);
}

/** Checks a verification code. Each code can only be used once. */
export function checkVerificationCode(
  { tables }: ServerCall,
  id: string,
  enteredCode: unknown,
): 'right' | 'wrong' | 'expired' {
  const storedCode = tables.get('codes', id);
  // A missing or used-up code counts as expired too. After five wrong entries even the right code
  // gets this answer.
  if (!storedCode || storedCode.expiresAt <= Date.now() || storedCode.triesLeft < 1) return 'expired';
  // The stored code is text, so a code sent as a number never matches.
  if (storedCode.code === enteredCode) {
    tables.remove('codes', id);
    return 'right';
  }
  // Callers must not throw inside `Tables.atomically` after a wrong code, or this lower count is
  // undone.
  tables.put('codes', { ...storedCode, triesLeft: storedCode.triesLeft - 1 });
  return 'wrong';
}

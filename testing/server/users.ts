import { randomBytes, randomInt, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto';
import { defaultGuestCategories } from '@/src/ledger/guestFinance';
import { passwordMeetsRules } from '@/src/session/passwordRules';
import { type Call, Refusal } from './routing';
import { readToken, signToken } from './signedTokens';
import type { Person, Tables } from './tables';

export const setupPending = (person: Person) => person.metadata.password_setup_required === true;

export const isEmail = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(value);

export const isPhone = (value: unknown): value is string =>
  typeof value === 'string' && /^\+[1-9]\d{7,14}$/.test(value);

export const findPerson = (tables: Tables, by: 'email' | 'phone', value: string) =>
  tables.all('people').find((person) => person[by] === value);

/** A new account with an empty profile and the built-in categories. */
export function addPerson(tables: Tables, fields: Partial<Person>): Person {
  const person: Person = {
    id: randomUUID(),
    email: null,
    phone: null,
    password: null,
    metadata: {},
    staff: false,
    createdAt: new Date().toISOString(),
    ...fields,
  };
  const { id, createdAt } = person;
  const owned = { id, userId: id };
  tables.put('people', person);
  tables.put('profiles', {
    ...owned,
    displayName: '',
    avatarUrl: null,
    locale: 'vi',
    timezone: 'Asia/Ho_Chi_Minh',
  });
  tables.put('user_preferences', {
    ...owned,
    persona: '',
    goal: '',
    currencyCode: 'VND',
    hideBalance: false,
    onboardingCompleted: false,
  });
  for (const category of defaultGuestCategories()) {
    const own = { id: randomUUID(), userId: id, createdAt, updatedAt: createdAt };
    tables.put('categories', { ...category, ...own });
  }
  return person;
}

// Cheap to compute: it guards accounts that hold nothing of value.
const derive = (password: string, salt: string) => scryptSync(password, salt, 32, { N: 1024 });

export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${derive(password, salt).toString('hex')}`;
}

export function isPasswordOf(person: Person | undefined, password: unknown): person is Person {
  if (!person?.password || typeof password !== 'string') return false;
  const [salt = '', hash = ''] = person.password.split(':');
  return timingSafeEqual(derive(password, salt), Buffer.from(hash, 'hex'));
}

/** The stored form of a new password that keeps the rules. */
export function newPassword(password: unknown, refusedWith: number): string {
  if (typeof password === 'string' && passwordMeetsRules(password)) return hashPassword(password);
  throw new Refusal(refusedWith, 'The password is too weak.', 'weak_password');
}

/** Signs the person in on one more device. */
export function startSession(call: Pick<Call, 'tables' | 'settings'>, person: Person) {
  const id = randomUUID();
  const token = { refreshToken: newRefreshToken(id), previousToken: null };
  const session = { id, userId: person.id, ...token, signedInAt: Date.now() };
  return sessionReply(call, call.tables.put('sessions', session).refreshToken, person, id);
}

const newRefreshToken = (sessionId: string) => `${sessionId}.${randomBytes(16).toString('hex')}`;

export function renewSession(call: Call, token: unknown) {
  const { tables } = call;
  const session = typeof token === 'string' ? tables.get('sessions', token.split('.')[0]!) : undefined;
  const person = session && tables.get('people', session.userId);
  if (!person) throw new Refusal(400, 'Invalid Refresh Token', 'refresh_token_not_found');

  if (token === session.refreshToken) {
    const refreshToken = newRefreshToken(session.id);
    tables.put('sessions', { ...session, refreshToken, previousToken: session.refreshToken });
    return sessionReply(call, refreshToken, person, session.id);
  }
  // The reply to the last renewal may have been lost on its way.
  if (token === session.previousToken) return sessionReply(call, session.refreshToken, person, session.id);
  // An older one may have been stolen: whoever holds it, nobody goes on with this session.
  tables.remove('sessions', session.id);
  return new Refusal(400, 'Invalid Refresh Token: Already Used', 'refresh_token_already_used');
}

function sessionReply(
  { tables, settings }: Pick<Call, 'tables' | 'settings'>,
  refreshToken: string,
  person: Person,
  sessionId: string,
) {
  const { sessionSeconds } = settings;
  const claims = { for: 'access', sub: person.id, session_id: sessionId, role: 'authenticated' };
  return {
    access_token: signToken(tables.secret, claims, sessionSeconds),
    refresh_token: refreshToken,
    token_type: 'bearer',
    expires_in: sessionSeconds,
    expires_at: Math.floor(Date.now() / 1000) + sessionSeconds,
    user: userReply(person),
  };
}

/** A person as the hosted backend's client knows them. */
export const userReply = ({ id, email, phone, metadata, createdAt }: Person) => ({
  id,
  aud: 'authenticated',
  role: 'authenticated',
  email: email ?? '',
  phone: phone?.slice(1) ?? '',
  user_metadata: metadata,
  app_metadata: { provider: email ? 'email' : 'phone' },
  created_at: createdAt,
});

/** Whom an access token lets in; null once it has expired or the account is gone. */
export function tokenHolder(tables: Tables, token: unknown) {
  const claims = readToken(tables.secret, 'access', token);
  const person = claims && tables.get('people', String(claims.sub));
  return person
    ? { person, sessionId: String(claims.session_id), expiresAt: Number(claims.exp) * 1000 }
    : null;
}

const CODE_LIFE_MS = 300_000;

/** Sends a six-digit code; an earlier one under the same id is good no more. */
export function sendCode({ tables, send }: Call, id: string, to: string): void {
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  tables.put('codes', { id, to, code, expiresAt: Date.now() + CODE_LIFE_MS, triesLeft: 5 });
  send(to, code);
}

/** What became of a code that somebody typed. A right one is used up. */
export function tryCode({ tables }: Call, id: string, typed: unknown): 'right' | 'wrong' | 'expired' {
  const sent = tables.get('codes', id);
  if (!sent || sent.expiresAt <= Date.now() || sent.triesLeft < 1) return 'expired';
  if (sent.code === typed) {
    tables.remove('codes', id);
    return 'right';
  }
  tables.put('codes', { ...sent, triesLeft: sent.triesLeft - 1 });
  return 'wrong';
}

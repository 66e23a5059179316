/*
 * Implements sign-in routes over the shared `Tables`: password, emailed code, refresh token and a
 * simulated Google sign-in. Every way in ends in `startSession` or `refreshSession`, so all of
 * them reply with the same session format. The Google path takes three requests: `showGooglePage`
 * serves a form, `finishGoogleSignIn` stores a one-time reply and redirects with its id, and the
 * `pkce` grant exchanges that id for a session. Email addresses pass through `readEmail` before
 * any lookup, except the one in a Google ID token, which is used as it stands.
 */
import { createHash, randomUUID } from 'node:crypto';
import { HttpReply, RequestError, type Route, type Routes, type ServerCall } from './routing';
import { readToken } from './signedTokens';
import {
  addUser,
  checkVerificationCode,
  createUserReply,
  findUser,
  hashNewPassword,
  hasPassword,
  isEmailAddress,
  readAccessToken,
  refreshSession,
  sendVerificationCode,
  startSession,
} from './users';

type Body = Record<string, unknown>;

const createCredentialsError = () =>
  new RequestError(400, 'Invalid login credentials', 'invalid_credentials');

const readEmail = ({ email }: Body): string => {
  if (!isEmailAddress(email)) throw new RequestError(400, 'Invalid email', 'email_address_invalid');
  return email.toLowerCase();
};

/** The possible ways to sign in, by `grant_type`. */
const signInByGrantType: Record<string, (call: ServerCall, body: Body) => object> = {
  password(call, body) {
    const user = findUser(call.tables, 'email', readEmail(body));
    // `hasPassword` also accepts an undefined user, so an unknown email and a wrong password end
    // in the same error.
    if (!hasPassword(user, body.password)) throw createCredentialsError();
    return startSession(call, user);
  },

  refresh_token: (call, body) => refreshSession(call, body.refresh_token),

  id_token(call, body) {
    const claims = body.provider === 'google' && readToken(call.tables.secret, 'google', body.id_token);
    if (!claims) throw new RequestError(400, 'Bad ID token', 'bad_id_token');
    return startSession(call, findOrAddGoogleUser(call, String(claims.email)));
  },

  pkce(call, body) {
    const { tables } = call;
    const googleReply = tables.get('google_replies', String(body.auth_code));
    // Must mirror how the client made its challenge: SHA-256 of the verifier, in base64url without
    // padding. Another encoding would never equal the stored value.
    const challenge = createHash('sha256').update(String(body.code_verifier)).digest('base64url');
    if (!googleReply || googleReply.challenge !== challenge)
      throw new RequestError(400, 'Bad code verifier', 'bad_code_verifier');
    // Removing the reply before the session starts makes the code usable once. `removeUser`
    // deletes a user's replies too, which the `!` below relies on.
    tables.remove('google_replies', googleReply.id);
    return startSession(call, tables.get('people', googleReply.userId)!);
  },
};

const findOrAddGoogleUser = ({ tables }: ServerCall, email: string) =>
  findUser(tables, 'email', email) ?? addUser(tables, { email });

const sendEmailCode: Route = (call) => {
  const body = call.body as Body;
  const email = readEmail(body);
  if (!findUser(call.tables, 'email', email)) {
    if (!body.create_user) throw new RequestError(422, 'Signups not allowed for otp', 'otp_disabled');
    addUser(call.tables, { email, metadata: (body.data ?? {}) as Body });
  }
  // The email serves as both the row id and the destination, so `verifyEmailCode` can find the
  // code by email alone.
  sendVerificationCode(call, email, email);
  return {};
};

const verifyEmailCode: Route = (call) => {
  const body = call.body as Body;
  const email = readEmail(body);
  const user = findUser(call.tables, 'email', email);
  // The error is returned, not thrown: inside `Tables.atomically` a throw would undo the lowered
  // `triesLeft`, and wrong guesses would cost nothing.
  if (!user || checkVerificationCode(call, email, body.token) !== 'right') {
    return new RequestError(403, 'Token has expired or is invalid', 'otp_expired');
  }
  return startSession(call, user);
};

const updateUser: Route = ({ tables, user, body }) => {
  const { password, data = {} } = body as { password?: unknown; data?: Body };
  // An omitted password skips this check and keeps the stored hash. A value that isn't text passes
  // here but fails in `hashNewPassword`.
  if (password !== undefined && hasPassword(user, password)) {
    throw new RequestError(422, 'New password should be different from the old password.', 'same_password');
  }
  // Fields that are set to null are removed.
  const metadata = Object.entries({ ...user.metadata, ...data }).filter(([, value]) => value !== null);
  // Stored `{a: 1, b: 2}` with data `{b: null, c: 3}` becomes `{a: 1, c: 3}`. A weak password
  // throws while this row is being built, so nothing is stored.
  return createUserReply(
    tables.put('people', {
      ...user,
      metadata: Object.fromEntries(metadata),
      password: password === undefined ? user.password : hashNewPassword(password, 422),
    }),
  );
};

const signOut: Route = ({ tables, headers }) => {
  const tokenData = readAccessToken(tables, headers.authorization?.replace(/^Bearer /i, ''));
  // Ends just the session named in the token; the user's other sessions stay. Without a valid
  // token the reply is still 204.
  if (tokenData) tables.remove('sessions', tokenData.sessionId);
  return new HttpReply(204);
};

/**
 * Turns `"` into `&#34;`, for example. Single quotes are left alone, so put the result only in
 * double-quoted attributes or in text.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** Returns the address to open after the sign-in. Throws if it doesn't belong to the app. */
const getReturnUrl = (query: URLSearchParams, address: string) => {
  const returnUrl = new URL(query.get('redirect_to') ?? address);
  // `protocol` includes the colon, and `hostname` leaves out the port, so a local address matches
  // on every port.
  if (returnUrl.protocol === 'tandry:' || ['localhost', '127.0.0.1'].includes(returnUrl.hostname))
    return returnUrl;
  throw new RequestError(400, 'Invalid redirect_to');
};

/** Simulates Google's sign-in page, which accepts any email address. */
const showGooglePage: Route = ({ query, address }) => {
  // Called just for its error, so a bad address fails before the page is shown.
  getReturnUrl(query, address);
  // The form carries both values on to `finishGoogleSignIn`, which has no other way to learn them.
  const hiddenInputs = ['redirect_to', 'code_challenge'].map(
    (name) => `<input type="hidden" name="${name}" value="${escapeHtml(query.get(name) ?? '')}">`,
  );
  const pageHtml = `<!doctype html><meta name="viewport" content="width=device-width"><title>Google</title>
    <form action="google">${hiddenInputs.join('')}<p>This is the fake server, not Google.</p>
    <label>Email <input type="email" name="email" required></label> <button>Continue</button></form>`;
  return new HttpReply(200, { 'content-type': 'text/html; charset=utf-8' }, pageHtml);
};

const finishGoogleSignIn: Route = (call) => {
  const { tables, query, address } = call;
  const returnUrl = getReturnUrl(query, address);
  const user = findOrAddGoogleUser(call, readEmail({ email: query.get('email') }));
  // Without a `code_challenge` this stores null, which no digest equals, so such a code can't be
  // exchanged.
  const googleReply = { id: randomUUID(), userId: user.id, challenge: query.get('code_challenge') };
  returnUrl.searchParams.set('code', tables.put('google_replies', googleReply).id);
  return new HttpReply(302, { location: returnUrl.href });
};

/** Routes of Supabase's authentication service. */
export const supabaseAuthRoutes: Routes = {
  'POST /auth/v1/token': (call) => {
    // The grant type comes from the query, while the credentials come from the body.
    const signInWithGrant = signInByGrantType[call.query.get('grant_type') ?? ''];
    if (!signInWithGrant) throw new RequestError(400, 'Unsupported grant type');
    return signInWithGrant(call, call.body as Body);
  },
  'POST /auth/v1/otp': sendEmailCode,
  'POST /auth/v1/verify': verifyEmailCode,
  'GET /auth/v1/user': ({ user }) => createUserReply(user),
  'PUT /auth/v1/user': updateUser,
  'POST /auth/v1/logout': signOut,
  'GET /auth/v1/authorize': showGooglePage,
  'GET /auth/v1/google': finishGoogleSignIn,
};

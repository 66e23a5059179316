import { createHash, randomUUID } from 'node:crypto';
import { Answer, type Call, Refusal, type Route, type Routes } from './routing';
import { readToken } from './signedTokens';
import {
  addPerson,
  findPerson,
  isEmail,
  isPasswordOf,
  newPassword,
  renewSession,
  sendCode,
  startSession,
  tokenHolder,
  tryCode,
  userReply,
} from './users';

type Body = Record<string, unknown>;

const invalidCredentials = () => new Refusal(400, 'Invalid login credentials', 'invalid_credentials');

const emailOf = ({ email }: Body): string => {
  if (!isEmail(email)) throw new Refusal(400, 'Invalid email', 'email_address_invalid');
  return email.toLowerCase();
};

/** What can be turned into a session, by `grant_type`. */
const grants: Record<string, (call: Call, body: Body) => object> = {
  password(call, body) {
    const person = findPerson(call.tables, 'email', emailOf(body));
    if (!isPasswordOf(person, body.password)) throw invalidCredentials();
    return startSession(call, person);
  },

  refresh_token: (call, body) => renewSession(call, body.refresh_token),

  id_token(call, body) {
    const claims = body.provider === 'google' && readToken(call.tables.secret, 'google', body.id_token);
    if (!claims) throw new Refusal(400, 'Bad ID token', 'bad_id_token');
    return startSession(call, googlePerson(call, String(claims.email)));
  },

  pkce(call, body) {
    const { tables } = call;
    const reply = tables.get('google_replies', String(body.auth_code));
    const proof = createHash('sha256').update(String(body.code_verifier)).digest('base64url');
    if (!reply || reply.challenge !== proof) throw new Refusal(400, 'Bad code verifier', 'bad_code_verifier');
    tables.remove('google_replies', reply.id);
    return startSession(call, tables.get('people', reply.userId)!);
  },
};

const googlePerson = ({ tables }: Call, email: string) =>
  findPerson(tables, 'email', email) ?? addPerson(tables, { email });

const sendEmailCode: Route = (call) => {
  const body = call.body as Body;
  const email = emailOf(body);
  if (!findPerson(call.tables, 'email', email)) {
    if (!body.create_user) throw new Refusal(422, 'Signups not allowed for otp', 'otp_disabled');
    addPerson(call.tables, { email, metadata: (body.data ?? {}) as Body });
  }
  sendCode(call, email, email);
  return {};
};

const verifyEmailCode: Route = (call) => {
  const body = call.body as Body;
  const email = emailOf(body);
  const person = findPerson(call.tables, 'email', email);
  if (!person || tryCode(call, email, body.token) !== 'right') {
    return new Refusal(403, 'Token has expired or is invalid', 'otp_expired');
  }
  return startSession(call, person);
};

const updateUser: Route = ({ tables, person, body }) => {
  const { password, data = {} } = body as { password?: unknown; data?: Body };
  if (password !== undefined && isPasswordOf(person, password)) {
    throw new Refusal(422, 'New password should be different from the old password.', 'same_password');
  }
  // A value of null takes the key away.
  const metadata = Object.entries({ ...person.metadata, ...data }).filter(([, value]) => value !== null);
  return userReply(
    tables.put('people', {
      ...person,
      metadata: Object.fromEntries(metadata),
      password: password === undefined ? person.password : newPassword(password, 422),
    }),
  );
};

const signOut: Route = ({ tables, headers }) => {
  const holder = tokenHolder(tables, headers.authorization?.replace(/^Bearer /i, ''));
  if (holder) tables.remove('sessions', holder.sessionId);
  return new Answer(204);
};

const escaped = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** Only the app itself gets the reply to a sign-in. */
const returnAddress = (query: URLSearchParams, address: string) => {
  const to = new URL(query.get('redirect_to') ?? address);
  if (to.protocol === 'tandry:' || ['localhost', '127.0.0.1'].includes(to.hostname)) return to;
  throw new Refusal(400, 'This address may not receive sign-ins.');
};

/** Stands for Google's own page: whoever sits here says who they are. */
const googlePage: Route = ({ query, address }) => {
  returnAddress(query, address);
  const kept = ['redirect_to', 'code_challenge'].map(
    (name) => `<input type="hidden" name="${name}" value="${escaped(query.get(name) ?? '')}">`,
  );
  const page = `<!doctype html><meta name="viewport" content="width=device-width"><title>Google</title>
    <form action="google">${kept.join('')}<p>Not Google, but the stand-in for it.</p>
    <label>Email <input type="email" name="email" required></label> <button>Continue</button></form>`;
  return new Answer(200, { 'content-type': 'text/html; charset=utf-8' }, page);
};

const googleReply: Route = (call) => {
  const { tables, query, address } = call;
  const to = returnAddress(query, address);
  const person = googlePerson(call, emailOf({ email: query.get('email') }));
  const reply = { id: randomUUID(), userId: person.id, challenge: query.get('code_challenge') };
  to.searchParams.set('code', tables.put('google_replies', reply).id);
  return new Answer(302, { location: to.href });
};

/** The hosted backend's sign-in service. */
export const hostedSignInRoutes: Routes = {
  'POST /auth/v1/token': (call) => {
    const grant = grants[call.query.get('grant_type') ?? ''];
    if (!grant) throw new Refusal(400, 'Unsupported grant type');
    return grant(call, call.body as Body);
  },
  'POST /auth/v1/otp': sendEmailCode,
  'POST /auth/v1/verify': verifyEmailCode,
  'GET /auth/v1/user': ({ person }) => userReply(person),
  'PUT /auth/v1/user': updateUser,
  'POST /auth/v1/logout': signOut,
  'GET /auth/v1/authorize': googlePage,
  'GET /auth/v1/google': googleReply,
};

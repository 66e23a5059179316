import { randomUUID } from 'node:crypto';
import { type Call, Refusal, type Route, type Routes } from './routing';
import { readToken, signToken } from './signedTokens';
import {
  addPerson,
  findPerson,
  isEmail,
  isPasswordOf,
  isPhone,
  newPassword,
  sendCode,
  setupPending,
  startSession,
  tryCode,
} from './users';

type Body = Record<string, unknown>;

const PHONE_FLOW_MS = 900_000;

const phoneOf = ({ phone }: Body): string => {
  if (!isPhone(phone)) throw new Refusal(400, 'Invalid phone number');
  return phone;
};

const emailSignup: Route = ({ tables, settings, body }) => {
  const { action, email } = body as Body;
  if (!isEmail(email)) throw new Refusal(400, 'Invalid email');
  if (!settings.channels.email) throw new Refusal(403, 'Email verification is switched off');
  const person = findPerson(tables, 'email', email.toLowerCase());
  const registered = person && !setupPending(person);
  if (action === 'start' && registered) throw new Refusal(409, 'Email already registered');
  if (action === 'reset-start' && !registered) throw new Refusal(404, 'Email not registered');
  return {};
};

/** Opens a flow for a number; the SMS itself is sent on the phone's own way. */
function openPhoneFlow({ tables, settings }: Call, phone: string, purpose: 'signup' | 'reset') {
  const registered = findPerson(tables, 'phone', phone);
  if (purpose === 'signup' && registered) throw new Refusal(409, 'Phone already registered');
  if (purpose === 'reset' && !registered) throw new Refusal(404, 'Phone not registered');
  if (settings.smsLeft < 1) throw new Refusal(429, 'Daily SMS limit reached');
  settings.smsLeft -= 1;
  tables.put('phone_flows', { id: phone, purpose, expiresAt: Date.now() + PHONE_FLOW_MS });
  return {};
}

/** Ends a flow: the number is proven, and the password good. */
function closePhoneFlow({ tables, body }: Call, phone: string, purpose: 'signup' | 'reset') {
  const flow = tables.get('phone_flows', phone);
  if (flow?.purpose !== purpose || flow.expiresAt <= Date.now()) {
    throw new Refusal(403, 'Please request a new code');
  }
  const { idToken, password } = body as Body;
  if (readToken(tables.secret, 'phone', idToken)?.phone !== phone) {
    throw new Refusal(401, 'The proof of this phone number has expired');
  }
  const hash = newPassword(password, 400);
  tables.remove('phone_flows', phone);
  return hash;
}

const phoneActions: Record<string, (call: Call, phone: string) => object> = {
  start: (call, phone) => openPhoneFlow(call, phone, 'signup'),
  'reset-start': (call, phone) => openPhoneFlow(call, phone, 'reset'),
  complete(call, phone) {
    const password = closePhoneFlow(call, phone, 'signup');
    if (findPerson(call.tables, 'phone', phone)) throw new Refusal(409, 'Phone already registered');
    return startSession(call, addPerson(call.tables, { phone, password }));
  },
  reset(call, phone) {
    const password = closePhoneFlow(call, phone, 'reset');
    const person = findPerson(call.tables, 'phone', phone);
    if (!person) throw new Refusal(404, 'Phone not registered');
    call.tables.put('people', { ...person, password });
    return {};
  },
};

const confirmPhone: Route = (call) => {
  const { verificationId, code } = call.body as Body;
  const phone = call.tables.get('codes', String(verificationId))?.to;
  const outcome = tryCode(call, String(verificationId), code);
  if (outcome === 'wrong') return new Refusal(400, 'Wrong code', 'auth/invalid-verification-code');
  if (!phone || outcome === 'expired') throw new Refusal(400, 'Too late', 'auth/session-expired');
  return { phone, idToken: signToken(call.tables.secret, { for: 'phone', phone }, 3600) };
};

/** TanDry's own part of signing in, and what an account may do. */
export const signInRoutes: Routes = {
  'GET /v1/auth/channels': ({ settings }) => ({ verification: settings.channels }),
  'POST /v1/auth/phone-login': (call) => {
    const person = findPerson(call.tables, 'phone', phoneOf(call.body as Body));
    if (!isPasswordOf(person, (call.body as Body).password)) throw new Refusal(401, 'Invalid credentials');
    return startSession(call, person);
  },
  'POST /v1/auth/email-signup': emailSignup,
  'POST /v1/auth/email-signup/cancel': ({ tables, person }) => {
    if (!setupPending(person)) throw new Refusal(409, 'This account is complete');
    tables.removePerson(person.id);
    return {};
  },
  'POST /v1/auth/phone-signup': (call) => {
    const phone = phoneOf(call.body as Body);
    if (!call.settings.channels.sms) throw new Refusal(403, 'SMS verification is switched off');
    const action = phoneActions[String((call.body as Body).action)];
    if (!action) throw new Refusal(400, 'Unknown action');
    return action(call, phone);
  },
  'POST /v1/account/phone': ({ tables, person, body }) => {
    const phone = phoneOf(body as Body);
    const holder = findPerson(tables, 'phone', phone);
    if (holder && holder.id !== person.id) throw new Refusal(409, 'Phone already registered');
    tables.put('people', { ...person, phone });
    return {};
  },
  'GET /v1/account/access': ({ person }) => {
    if (setupPending(person)) throw new Refusal(403, 'Password setup required');
    return { staff: person.staff, mobileAllowed: !person.staff };
  },

  // Stands for the SMS service: gives the proof that a sign-up or a reset ends with.
  'POST /phone-proof/send': (call) => {
    const { phone } = call.body as Body;
    if (!isPhone(phone)) throw new Refusal(400, 'Invalid phone number', 'auth/invalid-phone-number');
    const verificationId = randomUUID();
    sendCode(call, verificationId, phone);
    return { verificationId };
  },
  'POST /phone-proof/confirm': confirmPhone,
};

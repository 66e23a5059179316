/*
 * Handles sign-up, sign-in and password reset outside Supabase, and simulates the SMS service
 * behind them. A phone sign-up or reset takes four requests in a fixed order: start a flow, send a
 * code, confirm it for a signed token, then finish with that token and a new password. The flow is
 * a row in `phone_flows`, and the last step needs both the row and the token. Refusals are thrown
 * as `RequestError`, which also undoes the changes of the request.
 */
import { randomUUID } from 'node:crypto';
import { RequestError, type Route, type Routes, type ServerCall } from './routing';
import { readToken, signToken } from './signedTokens';
import {
  addUser,
  checkVerificationCode,
  findUser,
  hashNewPassword,
  hasPassword,
  isEmailAddress,
  isPhoneNumber,
  needsPasswordSetup,
  sendVerificationCode,
  startSession,
} from './users';

/**
 * The values are unknown because the body comes unchecked from the app, so each field has to be
 * tested before use.
 */
type Body = Record<string, unknown>;

/**
 * 15 minutes, counted from the start of the flow.
 */
const PHONE_FLOW_LIFETIME_MS = 900_000;

const readPhoneNumber = ({ phone }: Body): string => {
  if (!isPhoneNumber(phone)) throw new RequestError(400, 'Invalid phone number');
  return phone;
};

/**
 * Only decides whether the app may go on, and sends no email itself. A user who never finished the
 * password setup counts as not registered, so they can start again but can't reset a password.
 */
const prepareEmailVerification: Route = ({ tables, settings, body }) => {
  const { action: runAction, email } = body as Body;
  if (!isEmailAddress(email)) throw new RequestError(400, 'Invalid email');
  if (!settings.verificationChannels.email) throw new RequestError(403, 'Email verification is disabled');
  const user = findUser(tables, 'email', email.toLowerCase());
  const isRegistered = user && !needsPasswordSetup(user);
  if (runAction === 'start' && isRegistered) throw new RequestError(409, 'Email already registered');
  if (runAction === 'reset-start' && !isRegistered) throw new RequestError(404, 'Email not registered');
  return {};
};

/** Starts the verification of a phone number. */
function startPhoneFlow({ tables, settings }: ServerCall, phone: string, purpose: 'signup' | 'reset') {
  const isRegistered = findUser(tables, 'phone', phone);
  if (purpose === 'signup' && isRegistered) throw new RequestError(409, 'Phone already registered');
  if (purpose === 'reset' && !isRegistered) throw new RequestError(404, 'Phone not registered');
  // Checked after the registration, so a refused number doesn't use up an SMS. With 1 left, this
  // request passes and the next one gets 429.
  if (settings.remainingSmsCount < 1) throw new RequestError(429, 'Daily SMS limit reached');
  settings.remainingSmsCount -= 1;
  // The phone number is the ID, so a number has one flow at a time, and a reset replaces an
  // unfinished sign-up.
  tables.put('phone_flows', { id: phone, purpose, expiresAt: Date.now() + PHONE_FLOW_LIFETIME_MS });
  return {};
}

/** Checks that the phone number is verified, and returns the hash of the new password. */
function finishPhoneFlow({ tables, body }: ServerCall, phone: string, purpose: 'signup' | 'reset') {
  const flow = tables.get('phone_flows', phone);
  // A missing flow fails the first comparison, so `expiresAt` is only read if there is a flow.
  if (flow?.purpose !== purpose || flow.expiresAt <= Date.now()) {
    throw new RequestError(403, 'Please request a new code');
  }
  const { idToken, password } = body as Body;
  // The number in the token must match too, or the proof for one phone could be used for another.
  if (readToken(tables.secret, 'phone', idToken)?.phone !== phone) {
    throw new RequestError(401, 'The phone verification has expired');
  }
  const passwordHash = hashNewPassword(password, 400);
  // A flow can be finished only once, even while its token is still valid.
  tables.remove('phone_flows', phone);
  return passwordHash;
}

const phoneSignInActions: Record<string, (call: ServerCall, phone: string) => object> = {
  start: (call, phone) => startPhoneFlow(call, phone, 'signup'),
  'reset-start': (call, phone) => startPhoneFlow(call, phone, 'reset'),
  complete(call, phone) {
    const password = finishPhoneFlow(call, phone, 'signup');
    // The number was free when the flow started, but another account may have taken it since then.
    if (findUser(call.tables, 'phone', phone)) throw new RequestError(409, 'Phone already registered');
    return startSession(call, addUser(call.tables, { phone, password }));
  },
  reset(call, phone) {
    const password = finishPhoneFlow(call, phone, 'reset');
    const user = findUser(call.tables, 'phone', phone);
    if (!user) throw new RequestError(404, 'Phone not registered');
    call.tables.put('people', { ...user, password });
    return {};
  },
};

const confirmPhoneCode: Route = (call) => {
  const { verificationId, code } = call.body as Body;
  // The number comes from the stored code and not from the request, so the token can only name the
  // phone that received the code.
  const phone = call.tables.get('codes', String(verificationId))?.to;
  const codeStatus = checkVerificationCode(call, String(verificationId), code);
  // Returned and not thrown, because an error that is thrown would undo whatever
  // `checkVerificationCode` has stored about this attempt.
  if (codeStatus === 'wrong') return new RequestError(400, 'Wrong code', 'auth/invalid-verification-code');
  if (!phone || codeStatus === 'expired')
    throw new RequestError(400, 'The code has expired', 'auth/session-expired');
  return { phone, idToken: signToken(call.tables.secret, { for: 'phone', phone }, 3600) };
};

/** Sign-in routes that don't belong to Supabase. */
export const signInRoutes: Routes = {
  'GET /v1/auth/channels': ({ settings }) => ({ verification: settings.verificationChannels }),
  'POST /v1/auth/phone-login': (call) => {
    const user = findUser(call.tables, 'phone', readPhoneNumber(call.body as Body));
    // `user` is undefined for an unknown number. This check has to fail then as well, because
    // `startSession` needs a user.
    if (!hasPassword(user, (call.body as Body).password)) throw new RequestError(401, 'Invalid credentials');
    return startSession(call, user);
  },
  'POST /v1/auth/email-signup': prepareEmailVerification,
  'POST /v1/auth/email-signup/cancel': ({ tables, user }) => {
    // Without this check, the route could delete an account that is in use.
    if (!needsPasswordSetup(user)) throw new RequestError(409, 'This account is already set up');
    tables.removeUser(user.id);
    return {};
  },
  'POST /v1/auth/phone-signup': (call) => {
    const phone = readPhoneNumber(call.body as Body);
    if (!call.settings.verificationChannels.sms) throw new RequestError(403, 'SMS verification is disabled');
    const runAction = phoneSignInActions[String((call.body as Body).action)];
    if (!runAction) throw new RequestError(400, 'Unknown action');
    return runAction(call, phone);
  },
  'POST /v1/account/phone': ({ tables, user, body }) => {
    const phone = readPhoneNumber(body as Body);
    const userWithPhone = findUser(tables, 'phone', phone);
    // Users may send their own number again without a conflict.
    if (userWithPhone && userWithPhone.id !== user.id)
      throw new RequestError(409, 'Phone already registered');
    tables.put('people', { ...user, phone });
    return {};
  },
  'GET /v1/account/access': ({ user }) => {
    if (needsPasswordSetup(user)) throw new RequestError(403, 'Password setup required');
    return { staff: user.staff, mobileAllowed: !user.staff };
  },

  // Simulates the SMS service that verifies phone numbers.
  'POST /phone-proof/send': (call) => {
    const { phone } = call.body as Body;
    if (!isPhoneNumber(phone))
      throw new RequestError(400, 'Invalid phone number', 'auth/invalid-phone-number');
    // The code is stored under this ID, which the app has to send back with the code.
    const verificationId = randomUUID();
    sendVerificationCode(call, verificationId, phone);
    return { verificationId };
  },
  'POST /phone-proof/confirm': confirmPhoneCode,
};

import { phone, wipePhone } from '@/testing/testPhone';
import type { AuthState } from './authState';
import { requiresPasswordReset, requiresPasswordSetup } from './passwordSetup';

jest.mock('@/src/config/publicConfig', () => ({
  readPublicConfig: () => ({
    apiUrl: 'https://api.test',
    supabaseUrl: 'https://backend.test',
    supabasePublishableKey: 'key',
  }),
  googleWebClientId: () => '',
}));

interface User {
  id: string;
  email: string;
  password?: string;
  user_metadata: Record<string, unknown>;
}

/** The hosted backend's sign-in service, as far as these stories need it. */
const backend = {
  online: true,
  /** Refuses every refresh token, as after a sign-out everywhere. */
  revoked: false,
  /** By how many seconds the phone's clock is behind. */
  ahead: 0,
  users: [] as User[],
};

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const find = (key: 'id' | 'email', value: unknown) => backend.users.find((user) => user[key] === value);

const now = () => Math.floor(Date.now() / 1000) + backend.ahead;

function sessionOf(user: User, expiresAt = now() + 3600) {
  const claims = encode({ sub: user.id, exp: expiresAt });
  return {
    access_token: `${encode({ alg: 'none' })}.${claims}.c2lnbmVk`,
    refresh_token: user.email,
    token_type: 'bearer',
    expires_in: expiresAt - now(),
    expires_at: expiresAt,
    user: { id: user.id, email: user.email, user_metadata: { ...user.user_metadata } },
  };
}

type Body = Record<'email' | 'token' | 'password' | 'refresh_token' | 'auth_code', string> & {
  create_user: boolean;
  data: object;
};

function answer(request: string, body: Body, bearer: string): object | string | null {
  switch (request) {
    case 'POST /otp':
      if (!find('email', body.email)) {
        if (!body.create_user) return 'otp_disabled';
        backend.users.push({ id: `id of ${body.email}`, email: body.email, user_metadata: { ...body.data } });
      }
      return {};
    case 'POST /verify':
      return body.token === '123456' ? sessionOf(find('email', body.email)!) : 'otp_expired';
    case 'POST /token password': {
      const user = find('email', body.email);
      return user?.password === body.password ? sessionOf(user!) : 'invalid_credentials';
    }
    case 'POST /token refresh_token':
      return backend.revoked ? 'refresh_token_not_found' : sessionOf(find('email', body.refresh_token)!);
    case 'POST /token pkce':
      return sessionOf(find('email', body.auth_code)!);
    case 'GET /user':
    case 'PUT /user': {
      const { sub } = JSON.parse(Buffer.from(bearer.split('.')[1]!, 'base64url').toString());
      const user = find('id', sub)!;
      if (body?.password && body.password === user.password) return 'same_password';
      if (body?.password) user.password = body.password;
      Object.assign(user.user_metadata, body?.data);
      return sessionOf(user).user;
    }
    case 'POST /logout':
      return null;
    default:
      throw new Error(`Nobody expected ${request}`);
  }
}

const fetchFromBackend: typeof fetch = async (input, init) => {
  if (!backend.online) throw new TypeError('Network request failed');
  const url = new URL(String(input));
  const request = `${init?.method} ${url.pathname.replace('/auth/v1', '')} ${url.searchParams.get('grant_type') ?? ''}`;
  const bearer = new Headers(init?.headers).get('authorization') ?? '';
  const reply = answer(request.trim(), JSON.parse(String(init?.body ?? 'null')), bearer);
  const refusal = typeof reply === 'string' && { error_code: reply, msg: reply };
  return new Response(reply && JSON.stringify(refusal || reply), {
    status: refusal ? 400 : reply ? 200 : 204,
  });
};

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'error').mockImplementation(() => {});
  wipePhone();
  Object.assign(backend, { online: true, revoked: false, ahead: 0, users: [] });
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/** Starts the app anew, on what its last run has stored. */
async function startApp(waitMs = 0) {
  jest.resetModules();
  const { createAuthStore } = require('./authStore') as typeof import('./authStore');
  const { createSignInActions } = require('./signInActions') as typeof import('./signInActions');
  const { browser } = require('@/testing/platform/webPages') as typeof import('@/testing/platform/webPages');
  const { followLink } = require('@/testing/platform/device') as typeof import('@/testing/platform/device');
  // Not earlier: loading the app brings a fetch of its own.
  globalThis.fetch = fetchFromBackend;
  const keeper = createAuthStore();
  const stop = keeper.start();
  await jest.advanceTimersByTimeAsync(waitMs);
  return { ...keeper, ...createSignInActions(keeper.dispatch), stop, browser, followLink };
}

const who = ({ session, localMode, sessionLoading, localModeLoading }: AuthState) => {
  if (sessionLoading || localModeLoading) return 'unknown';
  return session?.user.email ?? (localMode ? 'this device' : 'nobody');
};

test('a person registers by e-mail, sets the password after a restart, signs out and in again', async () => {
  const first = await startApp();
  expect(who(first.snapshot())).toBe('nobody');
  await first.sendEmailCode(' An@Example.com ');
  await expect(first.verifyEmailCode('an@example.com', '000000')).rejects.toMatchObject({
    code: 'otp_expired',
  });
  await first.verifyEmailCode('an@example.com', ' 123456 ');
  expect(requiresPasswordSetup(first.snapshot().session)).toBe(true);
  first.stop();

  const second = await startApp();
  expect(who(second.snapshot())).toBe('an@example.com');
  expect(requiresPasswordSetup(second.snapshot().session)).toBe(true);
  await second.completePasswordSetup('Long enough 1!');
  expect(requiresPasswordSetup(second.snapshot().session)).toBe(false);
  await second.signOut(second.snapshot().session);
  expect(who(second.snapshot())).toBe('nobody');

  await second.signIn('AN@example.com', 'Long enough 1!');
  expect(who(second.snapshot())).toBe('an@example.com');
});

test('a first password whose answer was lost is set, and the second attempt leads on', async () => {
  const app = await startApp();
  await app.sendEmailCode('an@example.com');
  await app.verifyEmailCode('an@example.com', '123456');
  backend.users[0]!.password = 'Long enough 1!';
  await app.completePasswordSetup('Long enough 1!');
  expect(requiresPasswordSetup(app.snapshot().session)).toBe(false);
});

test('a new password whose answer was lost is set, too', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'Long enough 1!', user_metadata: {} });
  const app = await startApp();
  await app.verifyPasswordResetCode('an@example.com', '123456');
  await app.updatePassword('Long enough 1!');
  expect(requiresPasswordReset(app.snapshot().session, app.snapshot().resetOwner)).toBe(false);
});

test('a forgotten password: the code signs in, and the new password is due until it is set', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', user_metadata: {} });
  let app = await startApp();
  const isDue = () => requiresPasswordReset(app.snapshot().session, app.snapshot().resetOwner);
  const restart = async () => {
    app.stop();
    app = await startApp();
  };

  await expect(app.sendPasswordResetCode('nobody@example.com')).rejects.toMatchObject({
    code: 'otp_disabled',
  });
  await app.sendPasswordResetCode('an@example.com');
  await expect(app.verifyPasswordResetCode('an@example.com', '000000')).rejects.toThrow();
  expect(isDue()).toBe(false);
  // Due from the first moment: no other screen shows up in between.
  const seen: boolean[] = [];
  app.subscribe(() => app.snapshot().session && seen.push(isDue()));
  await app.verifyPasswordResetCode('an@example.com', '123456');
  expect(seen).not.toContain(false);

  // While they look for one, the phone may have ended the app.
  await restart();
  expect(isDue()).toBe(true);
  await app.updatePassword('Long enough 1!');
  expect(isDue()).toBe(false);
  await restart();
  expect(isDue()).toBe(false);
});

test('whoever "forgot" the password that they never chose is asked for one once', async () => {
  const app = await startApp();
  await app.sendEmailCode('an@example.com');
  await app.verifyPasswordResetCode('an@example.com', '123456');
  await app.completePasswordSetup('Long enough 1!');
  const { session, setupOwner, resetOwner } = app.snapshot();
  expect(requiresPasswordSetup(session, setupOwner) || requiresPasswordReset(session, resetOwner)).toBe(
    false,
  );
});

describe('without a connection', () => {
  const store = (session: object) => {
    phone.secrets.set('sb-backend-auth-token.0', JSON.stringify(session));
    phone.secrets.set('sb-backend-auth-token.chunks', '1');
  };
  const an: User = { id: 'an', email: 'an@example.com', user_metadata: {} };
  beforeEach(() => {
    backend.users.push(an);
    backend.online = false;
  });

  test('an expired session still counts, and gets its new token in place later on', async () => {
    store(sessionOf(an, 1));
    const app = await startApp(100);
    const { session, revision } = app.snapshot();
    expect(session).toMatchObject({ expires_at: 1, user: { email: 'an@example.com' } });

    backend.online = true;
    await jest.advanceTimersByTimeAsync(60_000);
    expect(app.snapshot().session).toBe(session);
    expect(session!.expires_at).toBeGreaterThan(1);
    expect(app.snapshot().revision).toBeGreaterThan(revision);
  });

  test('an expired session counts where the client could not even be loaded, until it is there', async () => {
    store(sessionOf(an, 1));
    jest.doMock('@supabase/supabase-js', () => {
      throw new Error('The script did not arrive');
    });
    const app = await startApp(100);
    jest.dontMock('@supabase/supabase-js');
    expect(who(app.snapshot())).toBe('an@example.com');

    backend.online = true;
    await jest.advanceTimersByTimeAsync(60_000);
    expect(app.snapshot().session!.expires_at).toBeGreaterThan(1);
  });

  test.each([
    ['a good', undefined],
    ['an expired', 1],
  ])('signing out works with %s token', async (_, expiresAt) => {
    store(sessionOf(an, expiresAt));
    const app = await startApp(9_000);
    expect(who(app.snapshot())).toBe('an@example.com');
    const leaving = app.signOut(app.snapshot().session);
    await jest.advanceTimersByTimeAsync(15_000);
    await leaving;
    expect(who(app.snapshot())).toBe('nobody');
    expect([...phone.secrets.keys()].filter((key) => key.startsWith('sb-'))).toEqual([]);
  });
});

test('a session that the backend refuses is over, and one of somebody else is not signed out', async () => {
  const an = { id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} };
  const binh = { id: 'binh', email: 'binh@example.com', password: 'two', user_metadata: {} };
  backend.users.push(an, binh);
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  const shown = { ...first.snapshot().session! };
  await first.signIn('binh@example.com', 'two');
  await expect(first.signOut(shown)).rejects.toThrow('Device sign-out owner changed');
  expect(who(first.snapshot())).toBe('binh@example.com');
  first.stop();

  jest.setSystemTime(Date.now() + 7_200_000);
  backend.revoked = true;
  expect(who((await startApp()).snapshot())).toBe('nobody');
});

test('who came through a recovery link owes a new password after a reload too, but not for ever', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', user_metadata: {} });
  const first = await startApp();
  const { backendAuth } = require('./supabase') as typeof import('./supabase');
  await (await backendAuth()).verifyOtp({ email: 'an@example.com', token: '123456', type: 'recovery' });
  expect(first.snapshot().recovery).toBe(true);
  first.stop();

  const second = await startApp(3_000);
  expect(second.snapshot().recovery).toBe(true);
  second.stop();
  jest.setSystemTime(Date.now() + 3_600_000);
  const nextDay = await startApp();
  expect([who(nextDay.snapshot()), nextDay.snapshot().recovery]).toEqual(['an@example.com', false]);
  nextDay.stop();

  jest.setSystemTime(Date.now() - 3_600_000);
  const third = await startApp(3_000);
  await third.updatePassword('Long enough 1!');
  third.stop();
  expect((await startApp()).snapshot().recovery).toBe(false);
});

test.each<[string, (app: Awaited<ReturnType<typeof startApp>>) => Promise<void>]>([
  ['a password', (app) => app.signIn('an@example.com', 'one')],
  ['tokens of another server', (app) => app.applySessionTokens(sessionOf(find('email', 'an@example.com')!))],
])('a phone whose clock is behind signs in with %s, and has its token renewed in time', async (_, signIn) => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  backend.ahead = 7_200;
  const app = await startApp();
  await signIn(app);
  const { session } = app.snapshot();
  const first = session!.access_token;
  await jest.advanceTimersByTimeAsync(3_000_000);
  expect(session!.access_token).toBe(first);
  await jest.advanceTimersByTimeAsync(600_000);
  expect(session!.access_token).not.toBe(first);
});

test('a phone whose clock was set back renews its token when the app is opened again', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  const { access_token } = first.snapshot().session!;
  first.stop();
  jest.setSystemTime(Date.now() - 86_400_000);
  backend.ahead = 86_400 + 3_600;
  const second = await startApp(100);
  expect(who(second.snapshot())).toBe('an@example.com');
  expect(second.snapshot().session!.access_token).not.toBe(access_token);
});

test('"on this device" outlasts a restart and ends with a sign-in', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.enterLocalMode(null);
  first.stop();
  const second = await startApp();
  expect(who(second.snapshot())).toBe('this device');
  // The client says then that nobody is signed in, which is no news.
  await second.signOut(null);
  expect(who(second.snapshot())).toBe('this device');
  await second.signIn('an@example.com', 'one');
  await expect(second.enterLocalMode(second.snapshot().session)).rejects.toThrow('Sign out before');
  await second.signOut(second.snapshot().session);
  expect(who(second.snapshot())).toBe('nobody');
  expect(phone.secrets.get('tandry_local_mode_v1')).toBe('false');
});

test('a sign-in that was cut short before it ended "on this device" ends it at the next start', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  first.stop();
  phone.secrets.set('tandry_local_mode_v1', 'true');

  const second = await startApp(3_000);
  expect(phone.secrets.get('tandry_local_mode_v1')).toBe('false');
  await second.signOut(second.snapshot().session);
  expect(who(second.snapshot())).toBe('nobody');
});

describe('links', () => {
  const eve: User = { id: 'eve', email: 'eve@example.com', user_metadata: {} };
  const tokensOf = (user: User) =>
    new URLSearchParams({ access_token: sessionOf(user).access_token, refresh_token: user.email });

  test('from elsewhere sign nobody in', async () => {
    backend.users.push(eve);
    const app = await startApp();
    for (const link of [
      `tandry://auth/callback#${tokensOf(eve)}`,
      `tandry://auth/callback?${tokensOf(eve)}`,
      // Eve's code, but no sign-in of this device that it could answer.
      'tandry://auth/callback?code=eve@example.com',
      'tandry://categories/new?code=eve@example.com',
    ]) {
      app.followLink(link);
      await jest.advanceTimersByTimeAsync(1_000);
      expect(who(app.snapshot())).toBe('nobody');
    }
  });

  test('answer the Google page that this device opened', async () => {
    backend.users.push(eve, { id: 'an', email: 'an@example.com', user_metadata: {} });
    const app = await startApp();
    app.browser.signIn = { type: 'success', url: 'tandry://auth/callback?error=access_denied' };
    await expect(app.signInWithGoogle()).rejects.toThrow('access_denied');
    app.browser.signIn = { type: 'success', url: 'tandry://auth/callback' };
    await expect(app.signInWithGoogle()).rejects.toThrow('Google không trả về phiên đăng nhập');
    app.browser.signIn = { type: 'dismiss' };
    await expect(app.signInWithGoogle()).rejects.toThrow('đã bị hủy');
    app.browser.signIn = { type: 'success', url: 'tandry://auth/callback#access_token=alone' };
    await expect(app.signInWithGoogle()).rejects.toThrow('không đầy đủ');
    app.browser.signIn = { type: 'success', url: `tandry://auth/callback#${tokensOf(eve)}` };
    await app.signInWithGoogle();
    expect(who(app.snapshot())).toBe('eve@example.com');
    app.browser.signIn = { type: 'success', url: 'tandry://auth/callback?code=an@example.com' };
    await app.signInWithGoogle();
    expect(who(app.snapshot())).toBe('an@example.com');
    expect(app.browser.pages.at(-1)).toContain('prompt=select_account');
  });
});

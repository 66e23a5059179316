import { testPhone, wipePhone } from '@/testing/testPhone';
import type { AuthState } from './authState';
import { requiresPasswordReset, requiresPasswordSetup } from './passwordSetup';

jest.mock('@/src/config/publicConfig', () => ({
  readPublicConfig: () => ({
    apiUrl: 'https://api.test',
    supabaseUrl: 'https://backend.test',
    supabasePublishableKey: 'key',
  }),
  getGoogleWebClientId: () => '',
}));

interface User {
  id: string;
  email: string;
  password?: string;
  user_metadata: Record<string, unknown>;
}

/** A fake sign-in service. */
const backend = {
  online: true,
  /** True if the service rejects all tokens, for example after the user has signed out on all devices. */
  revoked: false,
  /** The device's clock is this many seconds behind the server's clock. */
  clockLagSeconds: 0,
  users: [] as User[],
};

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const findUser = (key: 'id' | 'email', value: unknown) => backend.users.find((user) => user[key] === value);

const now = () => Math.floor(Date.now() / 1000) + backend.clockLagSeconds;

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

function createReply(request: string, body: Body, bearer: string): object | string | null {
  switch (request) {
    case 'POST /otp':
      if (!findUser('email', body.email)) {
        if (!body.create_user) return 'otp_disabled';
        backend.users.push({ id: `id of ${body.email}`, email: body.email, user_metadata: { ...body.data } });
      }
      return {};
    case 'POST /verify':
      return body.token === '123456' ? sessionOf(findUser('email', body.email)!) : 'otp_expired';
    case 'POST /token password': {
      const user = findUser('email', body.email);
      return user?.password === body.password ? sessionOf(user!) : 'invalid_credentials';
    }
    case 'POST /token refresh_token':
      return backend.revoked ? 'refresh_token_not_found' : sessionOf(findUser('email', body.refresh_token)!);
    case 'POST /token pkce':
      return sessionOf(findUser('email', body.auth_code)!);
    case 'GET /user':
    case 'PUT /user': {
      const { sub } = JSON.parse(Buffer.from(bearer.split('.')[1]!, 'base64url').toString());
      const user = findUser('id', sub)!;
      if (body?.password && body.password === user.password) return 'same_password';
      if (body?.password) user.password = body.password;
      Object.assign(user.user_metadata, body?.data);
      return sessionOf(user).user;
    }
    case 'POST /logout':
      return null;
    default:
      throw new Error(`Unexpected request: ${request}`);
  }
}

const fetchFromBackend: typeof fetch = async (input, init) => {
  if (!backend.online) throw new TypeError('Network request failed');
  const url = new URL(String(input));
  const request = `${init?.method} ${url.pathname.replace('/auth/v1', '')} ${url.searchParams.get('grant_type') ?? ''}`;
  const bearer = new Headers(init?.headers).get('authorization') ?? '';
  const reply = createReply(request.trim(), JSON.parse(String(init?.body ?? 'null')), bearer);
  const rejection = typeof reply === 'string' && { error_code: reply, msg: reply };
  return new Response(reply && JSON.stringify(rejection || reply), {
    status: rejection ? 400 : reply ? 200 : 204,
  });
};

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'error').mockImplementation(() => {});
  wipePhone();
  Object.assign(backend, { online: true, revoked: false, clockLagSeconds: 0, users: [] });
});

afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/** Restarts the app, but keeps the stored data. */
async function startApp(waitMs = 0) {
  jest.resetModules();
  const { createAuthStore } = require('./authStore') as typeof import('./authStore');
  const { createSignInActions } = require('./signInActions') as typeof import('./signInActions');
  const { fakeBrowser: browser } =
    require('@/testing/platform/webPages') as typeof import('@/testing/platform/webPages');
  const { openAppLink: followLink } =
    require('@/testing/platform/device') as typeof import('@/testing/platform/device');
  // This line must come after the imports, because they replace `fetch`.
  globalThis.fetch = fetchFromBackend;
  const authStore = createAuthStore();
  const stop = authStore.start();
  await jest.advanceTimersByTimeAsync(waitMs);
  return { ...authStore, ...createSignInActions(authStore.dispatch), stop, browser, followLink };
}

const getUserName = ({ session, localMode, isSessionLoading, isLocalModeLoading }: AuthState) => {
  if (isSessionLoading || isLocalModeLoading) return 'loading';
  return session?.user.email ?? (localMode ? 'device-only mode' : 'signed out');
};

test('a user can sign up by email and sign in again later', async () => {
  const first = await startApp();
  expect(getUserName(first.snapshot())).toBe('signed out');
  await first.sendEmailCode(' An@Example.com ');
  await expect(first.verifyEmailCode('an@example.com', '000000')).rejects.toMatchObject({
    code: 'otp_expired',
  });
  await first.verifyEmailCode('an@example.com', ' 123456 ');
  expect(requiresPasswordSetup(first.snapshot().session)).toBe(true);
  first.stop();

  const second = await startApp();
  expect(getUserName(second.snapshot())).toBe('an@example.com');
  expect(requiresPasswordSetup(second.snapshot().session)).toBe(true);
  await second.completePasswordSetup('Long enough 1!');
  expect(requiresPasswordSetup(second.snapshot().session)).toBe(false);
  await second.signOut(second.snapshot().session);
  expect(getUserName(second.snapshot())).toBe('signed out');

  await second.signIn('AN@example.com', 'Long enough 1!');
  expect(getUserName(second.snapshot())).toBe('an@example.com');
});

test("the user can sign up even if the server's reply is lost", async () => {
  const app = await startApp();
  await app.sendEmailCode('an@example.com');
  await app.verifyEmailCode('an@example.com', '123456');
  backend.users[0]!.password = 'Long enough 1!';
  await app.completePasswordSetup('Long enough 1!');
  expect(requiresPasswordSetup(app.snapshot().session)).toBe(false);
});

test("the user can reset the password even if the server's reply is lost", async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'Long enough 1!', user_metadata: {} });
  const app = await startApp();
  await app.verifyPasswordResetCode('an@example.com', '123456');
  await app.updatePassword('Long enough 1!');
  expect(requiresPasswordReset(app.snapshot().session, app.snapshot().passwordResetUserId)).toBe(false);
});

test('the user must choose a new password after entering a reset code', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', user_metadata: {} });
  let app = await startApp();
  const isResetRequired = () =>
    requiresPasswordReset(app.snapshot().session, app.snapshot().passwordResetUserId);
  const restart = async () => {
    app.stop();
    app = await startApp();
  };

  await expect(app.sendPasswordResetCode('nobody@example.com')).rejects.toMatchObject({
    code: 'otp_disabled',
  });
  await app.sendPasswordResetCode('an@example.com');
  await expect(app.verifyPasswordResetCode('an@example.com', '000000')).rejects.toThrow();
  expect(isResetRequired()).toBe(false);
  // The app must ask for the new password immediately, without showing another screen before.
  const seen: boolean[] = [];
  app.subscribe(() => app.snapshot().session && seen.push(isResetRequired()));
  await app.verifyPasswordResetCode('an@example.com', '123456');
  expect(seen).not.toContain(false);

  // The app may be closed before the user has chosen a new password.
  await restart();
  expect(isResetRequired()).toBe(true);
  await app.updatePassword('Long enough 1!');
  expect(isResetRequired()).toBe(false);
  await restart();
  expect(isResetRequired()).toBe(false);
});

test('the user must choose a new password only once', async () => {
  const app = await startApp();
  await app.sendEmailCode('an@example.com');
  await app.verifyPasswordResetCode('an@example.com', '123456');
  await app.completePasswordSetup('Long enough 1!');
  const { session, passwordSetupUserId, passwordResetUserId } = app.snapshot();
  expect(
    requiresPasswordSetup(session, passwordSetupUserId) ||
      requiresPasswordReset(session, passwordResetUserId),
  ).toBe(false);
});

describe('the user stays signed in while offline', () => {
  const storeSession = (session: object) => {
    testPhone.secrets.set('sb-backend-auth-token.0', JSON.stringify(session));
    testPhone.secrets.set('sb-backend-auth-token.chunks', '1');
  };
  const userAn: User = { id: 'an', email: 'an@example.com', user_metadata: {} };
  beforeEach(() => {
    backend.users.push(userAn);
    backend.online = false;
  });

  test('the user stays signed in offline even if the session has expired', async () => {
    storeSession(sessionOf(userAn, 1));
    const app = await startApp(100);
    const { session, tokenRenewalCount } = app.snapshot();
    expect(session).toMatchObject({ expires_at: 1, user: { email: 'an@example.com' } });

    backend.online = true;
    await jest.advanceTimersByTimeAsync(60_000);
    expect(app.snapshot().session).toBe(session);
    expect(session!.expires_at).toBeGreaterThan(1);
    expect(app.snapshot().tokenRenewalCount).toBeGreaterThan(tokenRenewalCount);
  });

  test('the user stays signed in if Supabase cannot be loaded', async () => {
    storeSession(sessionOf(userAn, 1));
    jest.doMock('@supabase/supabase-js', () => {
      throw new Error('The script failed to load');
    });
    const app = await startApp(100);
    jest.dontMock('@supabase/supabase-js');
    expect(getUserName(app.snapshot())).toBe('an@example.com');

    backend.online = true;
    await jest.advanceTimersByTimeAsync(60_000);
    expect(app.snapshot().session!.expires_at).toBeGreaterThan(1);
  });

  test.each([
    ['a valid token', undefined],
    ['an expired token', 1],
  ])('the user can sign out offline with %s', async (_, expiresAt) => {
    storeSession(sessionOf(userAn, expiresAt));
    const app = await startApp(9_000);
    expect(getUserName(app.snapshot())).toBe('an@example.com');
    const signingOut = app.signOut(app.snapshot().session);
    await jest.advanceTimersByTimeAsync(15_000);
    await signingOut;
    expect(getUserName(app.snapshot())).toBe('signed out');
    expect([...testPhone.secrets.keys()].filter((key) => key.startsWith('sb-'))).toEqual([]);
  });
});

test('does not sign out another user by mistake', async () => {
  const userAn = { id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} };
  const userBinh = { id: 'binh', email: 'binh@example.com', password: 'two', user_metadata: {} };
  backend.users.push(userAn, userBinh);
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  const oldSession = { ...first.snapshot().session! };
  await first.signIn('binh@example.com', 'two');
  await expect(first.signOut(oldSession)).rejects.toThrow('Device sign-out owner changed');
  expect(getUserName(first.snapshot())).toBe('binh@example.com');
  first.stop();

  jest.setSystemTime(Date.now() + 7_200_000);
  backend.revoked = true;
  expect(getUserName((await startApp()).snapshot())).toBe('signed out');
});

test('the user must choose a new password after opening a recovery link', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', user_metadata: {} });
  const first = await startApp();
  const { getBackendAuth } = require('./supabase') as typeof import('./supabase');
  await (await getBackendAuth()).verifyOtp({ email: 'an@example.com', token: '123456', type: 'recovery' });
  expect(first.snapshot().hasOpenedRecoveryLink).toBe(true);
  first.stop();

  const second = await startApp(3_000);
  expect(second.snapshot().hasOpenedRecoveryLink).toBe(true);
  second.stop();
  jest.setSystemTime(Date.now() + 3_600_000);
  const nextDay = await startApp();
  expect([getUserName(nextDay.snapshot()), nextDay.snapshot().hasOpenedRecoveryLink]).toEqual([
    'an@example.com',
    false,
  ]);
  nextDay.stop();

  jest.setSystemTime(Date.now() - 3_600_000);
  const third = await startApp(3_000);
  await third.updatePassword('Long enough 1!');
  third.stop();
  expect((await startApp()).snapshot().hasOpenedRecoveryLink).toBe(false);
});

test.each<[string, (app: Awaited<ReturnType<typeof startApp>>) => Promise<void>]>([
  ['sign-in with a password', (app) => app.signIn('an@example.com', 'one')],
  [
    'sign-in with tokens of another server',
    (app) => app.applySessionTokens(sessionOf(findUser('email', 'an@example.com')!)),
  ],
])('renews the access token in time even if the clock is wrong (%s)', async (_, signIn) => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  backend.clockLagSeconds = 7_200;
  const app = await startApp();
  await signIn(app);
  const { session } = app.snapshot();
  const first = session!.access_token;
  await jest.advanceTimersByTimeAsync(3_000_000);
  expect(session!.access_token).toBe(first);
  await jest.advanceTimersByTimeAsync(600_000);
  expect(session!.access_token).not.toBe(first);
});

test('renews the access token after the device clock was set back', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  const { access_token } = first.snapshot().session!;
  first.stop();
  jest.setSystemTime(Date.now() - 86_400_000);
  backend.clockLagSeconds = 86_400 + 3_600;
  const second = await startApp(100);
  expect(getUserName(second.snapshot())).toBe('an@example.com');
  expect(second.snapshot().session!.access_token).not.toBe(access_token);
});

test('the app stays in device-only mode after a restart', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.enterLocalMode(null);
  first.stop();
  const second = await startApp();
  expect(getUserName(second.snapshot())).toBe('device-only mode');
  // `signOut(null)` doesn't end device-only mode.
  await second.signOut(null);
  expect(getUserName(second.snapshot())).toBe('device-only mode');
  await second.signIn('an@example.com', 'one');
  await expect(second.enterLocalMode(second.snapshot().session)).rejects.toThrow('Sign out before');
  await second.signOut(second.snapshot().session);
  expect(getUserName(second.snapshot())).toBe('signed out');
  expect(testPhone.secrets.get('tandry_local_mode_v1')).toBe('false');
});

test('signing in ends device-only mode even if the app closes', async () => {
  backend.users.push({ id: 'an', email: 'an@example.com', password: 'one', user_metadata: {} });
  const first = await startApp();
  await first.signIn('an@example.com', 'one');
  first.stop();
  testPhone.secrets.set('tandry_local_mode_v1', 'true');

  const second = await startApp(3_000);
  expect(testPhone.secrets.get('tandry_local_mode_v1')).toBe('false');
  await second.signOut(second.snapshot().session);
  expect(getUserName(second.snapshot())).toBe('signed out');
});

describe('the app accepts only sign-in links that it has requested', () => {
  const userEve: User = { id: 'eve', email: 'eve@example.com', user_metadata: {} };
  const tokensOf = (user: User) =>
    new URLSearchParams({ access_token: sessionOf(user).access_token, refresh_token: user.email });

  test('ignores a sign-in link that this device did not request', async () => {
    backend.users.push(userEve);
    const app = await startApp();
    for (const link of [
      `tandry://auth/callback#${tokensOf(userEve)}`,
      `tandry://auth/callback?${tokensOf(userEve)}`,
      // This link was created for another user.
      'tandry://auth/callback?code=eve@example.com',
      'tandry://categories/new?code=eve@example.com',
    ]) {
      app.followLink(link);
      await jest.advanceTimersByTimeAsync(1_000);
      expect(getUserName(app.snapshot())).toBe('signed out');
    }
  });

  test('the user can sign in with Google in the browser', async () => {
    backend.users.push(userEve, { id: 'an', email: 'an@example.com', user_metadata: {} });
    const app = await startApp();
    app.browser.signInResult = { type: 'success', url: 'tandry://auth/callback?error=access_denied' };
    await expect(app.signInWithGoogle()).rejects.toThrow('access_denied');
    app.browser.signInResult = { type: 'success', url: 'tandry://auth/callback' };
    await expect(app.signInWithGoogle()).rejects.toThrow('Google không trả về phiên đăng nhập');
    app.browser.signInResult = { type: 'dismiss' };
    await expect(app.signInWithGoogle()).rejects.toThrow('đã bị hủy');
    app.browser.signInResult = { type: 'success', url: 'tandry://auth/callback#access_token=alone' };
    await expect(app.signInWithGoogle()).rejects.toThrow('không đầy đủ');
    app.browser.signInResult = { type: 'success', url: `tandry://auth/callback#${tokensOf(userEve)}` };
    await app.signInWithGoogle();
    expect(getUserName(app.snapshot())).toBe('eve@example.com');
    app.browser.signInResult = { type: 'success', url: 'tandry://auth/callback?code=an@example.com' };
    await app.signInWithGoogle();
    expect(getUserName(app.snapshot())).toBe('an@example.com');
    expect(app.browser.openedPages.at(-1)).toContain('prompt=select_account');
  });
});

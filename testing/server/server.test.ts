import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { TandryApiClient } from '@/src/session/apiClient';
import type { Account, Transaction } from '@/src/sync/records';
import { type StandInServer, startServer } from './startServer';

let server: StandInServer;
let api: TandryApiClient;
const backends: SupabaseClient[] = [];

beforeAll(async () => {
  server = await startServer();
  api = new TandryApiClient(server.address, { requestTimeoutMs: 1000 });
});
afterEach(() => server.behave());
afterAll(async () => {
  for (const backend of backends) {
    await backend.auth.stopAutoRefresh();
    await backend.removeAllChannels();
  }
  await server.stop();
});

/** The hosted backend's client, as one phone holds it. */
function phone() {
  const options = { auth: { persistSession: false, autoRefreshToken: false } };
  const backend = createClient(server.address, 'stand-in', options);
  backends.push(backend);
  return backend;
}

const lunch = { title: 'Phở bò', amount: 50_000, kind: 'expense', occurredAt: '2026-03-02T05:00:00.000Z' };

/** Somebody with a wallet. */
async function somebody() {
  const account = server.addAccount();
  const token = server.signIn(account).access_token;
  const wallet = { name: 'Tiền mặt', kind: 'cash', currencyCode: 'VND', openingBalance: 0 };
  const made = await api.createAccount<{ account: Account }>(token, wallet, `${account.id}:wallet`);
  return { account, token, wallet: made.account };
}

test('an address is proven by a mailed code, gets its password, and signs in with it', async () => {
  const { auth } = phone();
  const email = 'lan@tandry.test';
  await api.emailSignupStart(email);
  await auth.signInWithOtp({ email, options: { data: { password_setup_required: true } } });
  const code = await server.codeFor(email);
  const wrong = code === '000000' ? '111111' : '000000';
  const refused = await auth.verifyOtp({ email, token: wrong, type: 'email' });
  expect(refused.error?.code).toBe('otp_expired');

  const { data } = await auth.verifyOtp({ email, token: code, type: 'email' });
  const token = data.session!.access_token;
  await expect(api.accountAccess(token)).rejects.toMatchObject({
    status: 403,
    message: 'Password setup required',
  });
  expect((await auth.updateUser({ password: 'short' })).error?.code).toBe('weak_password');
  await auth.updateUser({ password: 'Bun-Cha-2026!', data: { password_setup_required: false } });
  expect(await api.accountAccess(token)).toEqual({ staff: false, mobileAllowed: true });
  await expect(api.emailSignupStart(email)).rejects.toMatchObject({ status: 409 });

  const again = await phone().auth.signInWithPassword({ email, password: 'Bun-Cha-2026!' });
  expect(again.data.user?.id).toBe(data.user?.id);
  const failed = await phone().auth.signInWithPassword({ email, password: 'Bun-Cha-2025!' });
  expect(failed.error?.code).toBe('invalid_credentials');
});

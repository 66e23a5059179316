/*
 * Tests how requests wait for a token renewal. `renew` leaves its promise open and stores the
 * resolver in `renewals`, so a test decides when the new session arrives. `sent` holds the
 * authorization header of each request in the order of sending, which shows both who waited and
 * which token was used.
 */
import type { Reply } from '@/src/platform/http';
import { createSession, lanId, minhId } from '@/testing/WithAuth';
import { fetchReportingOutages } from './signInOutage';
import { renewTokenBeforeUse, withRenewedToken } from './tokenRenewal';
import type { AuthSession } from './useAuth';

const renewals: ((session: AuthSession) => void)[] = [];
const renew = () =>
  new Promise<AuthSession>((resolve) => {
    renewals.push(resolve);
  });

const sent: string[] = [];
const send = withRenewedToken(async (_url, options) => {
  sent.push(options?.headers?.authorization ?? 'no token');
  return {} as Reply;
});
const sendWithToken = (token: string) => send('/v1/me', { headers: { authorization: `Bearer ${token}` } });
/**
 * `expires_at` is in seconds, but `Date.now()` is in milliseconds. A negative number of seconds
 * creates a token that has already expired.
 */
const createExpiringSession = (token: string, seconds: number) => ({
  ...createSession(lanId, token),
  expires_at: Date.now() / 1000 + seconds,
});

beforeEach(() => {
  jest.useFakeTimers();
  sent.length = 0;
  renewals.length = 0;
});
afterEach(() => jest.useRealTimers());

test('renews an expired access token only once, even for several requests', async () => {
  renewTokenBeforeUse(createExpiringSession('old', -60), renew);
  const requests = [sendWithToken('old'), sendWithToken('old')];
  // Requests with a different token or none aren't held back, so they are sent while both `old`
  // requests still wait.
  await Promise.all([sendWithToken('other'), send('/release.json')]);
  expect(sent).toEqual(['Bearer other', 'no token']);
  renewals[0]!(createSession(lanId, 'new'));
  await Promise.all(requests);
  expect(sent.slice(2)).toEqual(['Bearer new', 'Bearer new']);
  expect(renewals).toHaveLength(1);
});

test('renews an access token only after it has expired', async () => {
  renewTokenBeforeUse(createExpiringSession('valid', 3600), renew);
  await sendWithToken('valid');
  expect(sent).toEqual(['Bearer valid']);
  // Moves the clock to the expiry time, so the same session now needs a renewal.
  jest.setSystemTime(Date.now() + 3_600_000);
  const requests = sendWithToken('valid');
  await jest.advanceTimersByTimeAsync(0);
  renewals[0]!(createSession(lanId, 'new'));
  await requests;
  expect(sent.at(-1)).toBe('Bearer new');
});

test.each<[string, () => Promise<unknown>]>([
  ['another user has signed in', async () => renewals[0]!(createSession(minhId))],
  ['the server does not reply', () => jest.advanceTimersByTimeAsync(8_000)],
  ['the sign-in service cannot be reached', () => fetchReportingOutages(Promise.reject)('/').catch(() => {})],
])('continues to use the expired access token if %s', async (_, trigger) => {
  // Calling the returned function starts the renewal before any request. The request below joins
  // it.
  renewTokenBeforeUse(createExpiringSession('old', -60), renew)();
  const requests = sendWithToken('old');
  await jest.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([]);
  await trigger();
  await requests;
  // The finished renewal is kept with its result null, so this request neither waits nor renews
  // again.
  await sendWithToken('old');
  expect(sent).toEqual(['Bearer old', 'Bearer old']);
});

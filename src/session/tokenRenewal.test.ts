import type { Reply } from '@/src/platform/http';
import { createSession, lanId, minhId } from '@/testing/WithAuth';
import { fetchReportingOutages } from './signInOutage';
import { renewBeforeUse, withRenewedToken } from './tokenRenewal';
import type { AuthSession } from './useAuth';

const renewals: ((session: AuthSession) => void)[] = [];
const renew = () =>
  new Promise<AuthSession>((resolve) => {
    renewals.push(resolve);
  });

const sent: string[] = [];
const ask = withRenewedToken(async (_url, options) => {
  sent.push(options?.headers?.authorization ?? 'nobody');
  return {} as Reply;
});
const asking = (token: string) => ask('/v1/me', { headers: { authorization: `Bearer ${token}` } });
const lasting = (token: string, seconds: number) => ({
  ...createSession(lanId, token),
  expires_at: Date.now() / 1000 + seconds,
});

beforeEach(() => {
  jest.useFakeTimers();
  sent.length = 0;
  renewals.length = 0;
});
afterEach(() => jest.useRealTimers());

test('only what is asked with the old token waits for the new one, which all of it shares', async () => {
  renewBeforeUse(lasting('old', -60), renew);
  const waiting = [asking('old'), asking('old')];
  await Promise.all([asking('other'), ask('/release.json')]);
  expect(sent).toEqual(['Bearer other', 'nobody']);
  renewals[0]!(createSession(lanId, 'new'));
  await Promise.all(waiting);
  expect(sent.slice(2)).toEqual(['Bearer new', 'Bearer new']);
  expect(renewals).toHaveLength(1);
});

test('a token that lasts is used at once, and renewed once it is over', async () => {
  renewBeforeUse(lasting('good', 3600), renew);
  await asking('good');
  expect(sent).toEqual(['Bearer good']);
  jest.setSystemTime(Date.now() + 3_600_000);
  const waiting = asking('good');
  await jest.advanceTimersByTimeAsync(0);
  renewals[0]!(createSession(lanId, 'new'));
  await waiting;
  expect(sent.at(-1)).toBe('Bearer new');
});

test.each<[string, () => Promise<unknown>]>([
  ['somebody else has signed in', async () => renewals[0]!(createSession(minhId))],
  ['no answer comes', () => jest.advanceTimersByTimeAsync(8_000)],
  ['the service is out of reach', () => fetchReportingOutages(Promise.reject)('/').catch(() => {})],
])('the old token goes out when %s, and nothing waits again', async (_, happens) => {
  renewBeforeUse(lasting('old', -60), renew)();
  const waiting = asking('old');
  await jest.advanceTimersByTimeAsync(0);
  expect(sent).toEqual([]);
  await happens();
  await waiting;
  await asking('old');
  expect(sent).toEqual(['Bearer old', 'Bearer old']);
});

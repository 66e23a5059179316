/*
 * Follows requests through withRenewedToken while awaitRenewal holds a pending, foreign or
 * unanswered renewal, recording the authorization header that each one finally carries.
 */
import type { Reply } from '@/src/platform/http';
import { aSession, lan, minh } from '@/testing/signedIn';
import { awaitRenewal, withRenewedToken } from './renewedToken';
import type { AuthSession } from './useAuth';

test('only what is asked with the old token waits for the new one of the same person, and not for ever', async () => {
  // Needed before awaitRenewal, so that its time limit is a fake timer that the test can advance.
  jest.useFakeTimers();
  const sent: string[] = [];
  const ask = withRenewedToken(async (_url, options) => {
    sent.push(options?.headers?.authorization ?? 'nobody');
    return {} as Reply;
  });
  const asking = (token: string) => ask('/v1/me', { headers: { authorization: `Bearer ${token}` } });

  let renew = (_session: AuthSession) => {};
  awaitRenewal(
    aSession(lan, 'old'),
    new Promise((resolve) => {
      renew = resolve;
    }),
  );
  const waiting = asking('old');
  await Promise.all([asking('other'), ask('/release.json')]);
  expect(sent).toEqual(['Bearer other', 'nobody']);
  renew(aSession(lan, 'new'));
  await waiting;
  expect(sent.at(-1)).toBe('Bearer new');

  // The new session belongs to another user, so the renewal yields null and the old header is
  // kept.
  awaitRenewal(aSession(lan, 'left'), Promise.resolve(aSession(minh)));
  await asking('left');
  expect(sent.at(-1)).toBe('Bearer left');

  awaitRenewal(aSession(lan, 'lost'), new Promise(() => {}));
  const unanswered = asking('lost');
  // After 8000 ms the time limit yields null, which releases the request with its old token.
  await jest.advanceTimersByTimeAsync(8_000);
  await unanswered;
  expect(sent.at(-1)).toBe('Bearer lost');
  jest.useRealTimers();
});

/*
 * Checks when a persisted session may replace the one that getSession failed to give. The recover
 * helper always reports no session plus an error, so the outcome depends on that error, the
 * persisted text and isCurrent.
 */
import { BackendAuthError } from './authErrors';
import { recoverDeviceSession } from './recoverDeviceSession';

/**
 * An expires_at of 1 lies far in the past, yet it is finite and above 0, so the session still
 * passes.
 */
const stored = {
  access_token: 'a',
  refresh_token: 'r',
  token_type: 'bearer',
  expires_at: 1,
  user: { id: 'an', user_metadata: {} },
};
const noConnection = Object.assign(new BackendAuthError('', 0), { name: 'AuthRetryableFetchError' });

const recover = (error: unknown, persisted: object | string, isCurrent = () => true) =>
  recoverDeviceSession({
    getSession: async () => ({ data: { session: null }, error }),
    readPersisted: async () => (typeof persisted === 'string' ? persisted : JSON.stringify(persisted)),
    isCurrent,
  });

test('the user stays signed in offline even if the session has expired', async () => {
  expect(await recover(noConnection, stored)).toEqual(stored);
});

test.each([
  [
    'a session that the backend has rejected',
    new BackendAuthError('', 400, 'refresh_token_not_found'),
    stored,
  ],
  ['a session with another token type', noConnection, { ...stored, token_type: 'other' }],
  ['a session without a refresh token', noConnection, { ...stored, refresh_token: '' }],
  ['a session without an expiry time', noConnection, { ...stored, expires_at: 0 }],
  ['a session without a user', noConnection, { ...stored, user: {} }],
  ['incomplete JSON', noConnection, '{"access_token":'],
])('does not sign the user in with %s', async (_, error, persisted) => {
  expect(await recover(error, persisted)).toBeNull();
});

test('does not return a session after the request is canceled', async () => {
  // isCurrent is asked twice: after getSession and after the read. The counter gives 2 > 1, true,
  // then 1 > 1, false, so the cancellation falls during the read.
  let checksLeft = 2;
  expect(await recover(noConnection, stored, () => checksLeft-- > 1)).toBeNull();
});

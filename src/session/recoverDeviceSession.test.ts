import { BackendAuthError } from './authErrors';
import { recoverDeviceSession } from './recoverDeviceSession';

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

test('without a connection the stored session counts, expired or not', async () => {
  expect(await recover(noConnection, stored)).toEqual(stored);
});

test.each([
  ['a session that the backend refused', new BackendAuthError('', 400, 'refresh_token_not_found'), stored],
  ['one of another kind', noConnection, { ...stored, token_type: 'other' }],
  ['one without a refresh token', noConnection, { ...stored, refresh_token: '' }],
  ['one without an end', noConnection, { ...stored, expires_at: 0 }],
  ['one of nobody', noConnection, { ...stored, user: {} }],
  ['half a text', noConnection, '{"access_token":'],
])('%s does not', async (_, error, persisted) => {
  expect(await recover(error, persisted)).toBeNull();
});

test('an answer that is no longer wanted is dropped', async () => {
  let wanted = 2;
  expect(await recover(noConnection, stored, () => wanted-- > 1)).toBeNull();
});

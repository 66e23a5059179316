import { ApiError } from './apiClient';
import { isBackendAuthError } from './authErrors';
import { phoneSignInTokens } from './phoneSignInTokens';

const tokens = { access_token: 'a', refresh_token: 'r' };
const createApi = (reply: unknown) => ({
  phoneLogin: async () => {
    if (reply instanceof Error) throw reply;
    return reply as never;
  },
});

test('returns the tokens after a sign-in by phone', async () => {
  expect(await phoneSignInTokens(createApi({ ...tokens, user: {} }), '+84912345678', 'p')).toEqual(tokens);
});

test.each([
  ['a missing server', null, { status: 503, code: 'unexpected_failure' }],
  ['an incomplete session', createApi({ access_token: 'a' }), { status: 502, code: 'unexpected_failure' }],
  ['a wrong password', createApi(new ApiError('', 401)), { status: 400, code: 'invalid_credentials' }],
  ['too many attempts', createApi(new ApiError('', 429)), { status: 429, code: 'over_request_rate_limit' }],
  ['a connection error', createApi(new ApiError('', 0)), { status: 503, code: 'unexpected_failure' }],
  ['a server error', createApi(new ApiError('', 500)), { status: 500, code: 'unexpected_failure' }],
])('the sign-in by phone throws the correct error for %s', async (_, api, expected) => {
  const error = await phoneSignInTokens(api, '+84912345678', 'p').catch((failure) => failure);
  expect(isBackendAuthError(error)).toBe(true);
  expect(error).toMatchObject(expected);
});

import { ApiError } from './apiClient';
import { isBackendAuthError } from './authErrors';
import { phoneSignInTokens } from './phoneSignInTokens';

const tokens = { access_token: 'a', refresh_token: 'r' };
const answering = (reply: unknown) => ({
  phoneLogin: async () => {
    if (reply instanceof Error) throw reply;
    return reply as never;
  },
});

test('gives the tokens and nothing else', async () => {
  expect(await phoneSignInTokens(answering({ ...tokens, user: {} }), '+84912345678', 'p')).toEqual(tokens);
});

test.each([
  ['no server', null, { status: 503, code: 'unexpected_failure' }],
  ['half a session', answering({ access_token: 'a' }), { status: 502, code: 'unexpected_failure' }],
  ['a wrong password', answering(new ApiError('', 401)), { status: 400, code: 'invalid_credentials' }],
  ['too many tries', answering(new ApiError('', 429)), { status: 429, code: 'over_request_rate_limit' }],
  ['no connection', answering(new ApiError('', 0)), { status: 503, code: 'unexpected_failure' }],
  ['a broken server', answering(new ApiError('', 500)), { status: 500, code: 'unexpected_failure' }],
])('%s reads like a failure of the hosted backend', async (_, api, expected) => {
  const error = await phoneSignInTokens(api, '+84912345678', 'p').catch((failure) => failure);
  expect(isBackendAuthError(error)).toBe(true);
  expect(error).toMatchObject(expected);
});

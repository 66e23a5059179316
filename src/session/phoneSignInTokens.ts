import type { TandryApiClient } from './apiClient';
import { BackendAuthError } from './authErrors';
import type { SessionTokens } from './useAuth';

const isString = (value: unknown): value is string => typeof value === 'string';

/** Signs in with a phone number and a password, and returns the tokens of the session. */
export async function phoneSignInTokens(
  api: Pick<TandryApiClient, 'phoneLogin'> | null,
  phone: string,
  password: string,
): Promise<SessionTokens> {
  if (!api) throw new BackendAuthError('Sign-in unavailable', 503, 'unexpected_failure');
  const reply = await api.phoneLogin(phone, password).catch((error) => {
    throw createLoginError(typeof error?.status === 'number' ? error.status : 0);
  });
  if (!isString(reply?.access_token) || !isString(reply.refresh_token)) {
    throw new BackendAuthError('Invalid session', 502, 'unexpected_failure');
  }
  return { access_token: reply.access_token, refresh_token: reply.refresh_token };
}

function createLoginError(status: number) {
  if (status === 400 || status === 401)
    return new BackendAuthError('Invalid credentials', 400, 'invalid_credentials');
  if (status === 429) return new BackendAuthError('Too many attempts', 429, 'over_request_rate_limit');
  return new BackendAuthError('Sign-in unavailable', status || 503, 'unexpected_failure');
}

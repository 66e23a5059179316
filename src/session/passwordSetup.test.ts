import { ApiError } from './apiClient';
import {
  createPasswordMode,
  isPasswordSetupRequiredError,
  requiresPasswordReset,
  requiresPasswordSetup,
} from './passwordSetup';

const sessionOf = (id: string, user_metadata = {}) => ({
  access_token: 'a',
  refresh_token: 'r',
  token_type: 'bearer',
  user: { id, user_metadata },
});

test('a password is due by the mark of the account, or by the word of the server about this very user', () => {
  expect(requiresPasswordSetup(sessionOf('an', { password_setup_required: true }))).toBe(true);
  expect(requiresPasswordSetup(sessionOf('an', { password_setup_required: 'true' }), 'binh')).toBe(false);
  expect(requiresPasswordSetup(sessionOf('an'), 'an')).toBe(true);
  expect(requiresPasswordReset(sessionOf('an'), 'binh')).toBe(false);
  // Nobody there, and nobody meant: that is no match.
  expect(requiresPasswordSetup(null, null)).toBe(false);
  expect(requiresPasswordReset(null, null)).toBe(false);
});

test.each([
  [403, 'Password SETUP required', undefined, true],
  [403, 'Forbidden', { reason: 'password setup required' }, true],
  [401, 'password setup required', undefined, false],
  [403, 'Forbidden', undefined, false],
])('%i "%s" %j asks for a first password: %s', (status, message, details, asks) => {
  expect(isPasswordSetupRequiredError(new ApiError(message, status, details))).toBe(asks);
});

test.each([
  [{ sessionRequiresSetup: true, hasSession: true, phoneVerified: true }, 'session'],
  [{ sessionRequiresSetup: false, hasSession: false, phoneVerified: true }, 'phone'],
  [{ sessionRequiresSetup: false, hasSession: true, phoneVerified: true }, 'none'],
  [{ sessionRequiresSetup: false, hasSession: false, phoneVerified: false }, 'none'],
])('%j: %s', (person, mode) => {
  expect(createPasswordMode(person)).toBe(mode);
});

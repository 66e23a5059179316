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

test('asks for a new password if the user has none', () => {
  expect(requiresPasswordSetup(sessionOf('an', { password_setup_required: true }))).toBe(true);
  expect(requiresPasswordSetup(sessionOf('an', { password_setup_required: 'true' }), 'binh')).toBe(false);
  expect(requiresPasswordSetup(sessionOf('an'), 'an')).toBe(true);
  expect(requiresPasswordReset(sessionOf('an'), 'binh')).toBe(false);
  // Nobody is signed in, so no password is required.
  expect(requiresPasswordSetup(null, null)).toBe(false);
  expect(requiresPasswordReset(null, null)).toBe(false);
});

test.each([
  [403, 'Password SETUP required', undefined, true],
  [403, 'Forbidden', { reason: 'password setup required' }, true],
  [401, 'password setup required', undefined, false],
  [403, 'Forbidden', undefined, false],
])(
  'checks whether the error "%i %s" means that the user has no password',
  (status, message, details, isRequired) => {
    expect(isPasswordSetupRequiredError(new ApiError(message, status, details))).toBe(isRequired);
  },
);

test.each([
  [{ sessionRequiresSetup: true, hasSession: true, phoneVerified: true }, 'session'],
  [{ sessionRequiresSetup: false, hasSession: false, phoneVerified: true }, 'phone'],
  [{ sessionRequiresSetup: false, hasSession: true, phoneVerified: true }, 'none'],
  [{ sessionRequiresSetup: false, hasSession: false, phoneVerified: false }, 'none'],
])('createPasswordMode(%j) returns "%s"', (user, mode) => {
  expect(createPasswordMode(user)).toBe(mode);
});

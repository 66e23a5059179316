/*
 * Runs a table of function, error and expected text through one shared assertion, then checks
 * separately the predicates that classify wrong codes, expired codes and phone restarts. Many rows
 * differ from a neighbour in one detail, such as the message text or the error's class, so
 * together they fix which check wins when an error matches more than one. The errors are built by
 * two small helpers or written as plain objects and primitives.
 */
import { ApiError } from './apiClient';
import { AuthCallbackError, BackendAuthError } from './authErrors';
import {
  authErrorMessage,
  emailResetStartErrorMessage,
  emailSignupStartBlockMessage,
  firebasePhoneErrorMessage,
  isExpiredCodeError,
  isWrongCodeError,
  phoneFlowRestartsFromPhone,
  phoneResetErrorMessage,
  phoneSendErrorMessage,
  phoneSignupCompleteErrorMessage,
  phoneSignupStartErrorMessage,
} from './authMessages';

/**
 * Puts the status first, the reverse of the ApiError constructor, so that a row can leave out the
 * message when only the status matters.
 */
const apiError = (status: number, message = '') => new ApiError(message, status);
const backendError = (status: number, code?: string) => new BackendAuthError('', status, code);
const connectionMessage = 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.';
const tooManyRequestsMessage = 'Bạn thao tác quá nhanh. Vui lòng chờ rồi thử lại.';

// Some rows guard the lookup itself. The code "toString" must reach the fallback and not an
// inherited object method, and "auth/invalid_credentials" must miss because authErrorMessage
// doesn't strip the prefix. The plain object with status 429 and "limit reached" gets the general
// text because the SMS limit check requires an Error.
test.each<[(error: unknown) => string | null, unknown, string | null]>([
  [phoneSignupStartErrorMessage, apiError(429), tooManyRequestsMessage],
  [
    phoneSignupStartErrorMessage,
    apiError(429, 'Daily LIMIT REACHED'),
    expect.stringContaining('đã gửi đủ SMS'),
  ],
  [phoneSignupStartErrorMessage, { status: 429, message: 'limit reached' }, tooManyRequestsMessage],
  [
    phoneSignupStartErrorMessage,
    apiError(403, 'Request a new code'),
    expect.stringContaining('SMS đang tạm tắt'),
  ],
  [phoneSignupStartErrorMessage, apiError(0), connectionMessage],
  [phoneSignupStartErrorMessage, null, connectionMessage],
  [phoneSignupCompleteErrorMessage, apiError(403, 'Request a NEW code'), 'Mã đã hết hạn. Hãy gửi lại mã.'],
  [phoneSignupCompleteErrorMessage, apiError(400), 'Mật khẩu chưa đáp ứng yêu cầu bảo mật.'],
  [phoneResetErrorMessage, apiError(404), 'Không tìm thấy tài khoản dùng số này.'],
  [phoneResetErrorMessage, apiError(409), connectionMessage],
  [
    emailSignupStartBlockMessage,
    apiError(409),
    'Email đã được đăng ký. Hãy đăng nhập hoặc dùng Quên mật khẩu.',
  ],
  [emailSignupStartBlockMessage, apiError(0), null],
  [emailResetStartErrorMessage, apiError(404), 'Không tìm thấy tài khoản dùng email này.'],
  [firebasePhoneErrorMessage, { code: 'auth/invalid-verification-code' }, 'Mã chưa đúng.'],
  [firebasePhoneErrorMessage, { code: 'toString' }, 'Không gửi được mã SMS. Vui lòng thử lại.'],
  [firebasePhoneErrorMessage, 42, 'Không gửi được mã SMS. Vui lòng thử lại.'],
  [
    phoneSendErrorMessage,
    { code: 'quota-exceeded', status: 409 },
    expect.stringContaining('SMS đang quá tải'),
  ],
  [phoneSendErrorMessage, apiError(409), 'Số điện thoại đã được đăng ký. Hãy đăng nhập.'],
  [authErrorMessage, new AuthCallbackError('As it is'), 'As it is'],
  [authErrorMessage, apiError(401), connectionMessage],
  [authErrorMessage, backendError(429, 'invalid_credentials'), tooManyRequestsMessage],
  [
    authErrorMessage,
    backendError(400, 'invalid_credentials'),
    'Email, số điện thoại hoặc mật khẩu không đúng.',
  ],
  [
    authErrorMessage,
    backendError(400, 'auth/invalid_credentials'),
    expect.stringContaining('Không thể xác thực'),
  ],
  [authErrorMessage, backendError(0), connectionMessage],
  [authErrorMessage, backendError(503, 'unexpected_failure'), connectionMessage],
])('%p returns the correct error message for %p', (getMessage, error, expected) => {
  // Some expected values are stringContaining matchers, which toEqual evaluates; toBe would
  // compare them by identity and fail.
  expect(getMessage(error)).toEqual(expected);
});

test('recognizes the errors for wrong and expired codes', () => {
  expect(isWrongCodeError(backendError(403, 'otp_expired'))).toBe(true);
  expect(isExpiredCodeError(backendError(403, 'otp_expired'))).toBe(false);
  expect(isExpiredCodeError({ code: 'auth/session-expired' })).toBe(true);
  // The helper sends no message here, so 401 and 404 pass by status alone.
  expect(
    [401, 404, 400, 409, 429, 0].filter((status) => phoneFlowRestartsFromPhone(apiError(status))),
  ).toEqual([401, 404]);
});

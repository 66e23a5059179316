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

const api = (status: number, message = '') => new ApiError(message, status);
const backend = (status: number, code?: string) => new BackendAuthError('', status, code);
const noConnection = 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.';
const tooFast = 'Bạn thao tác quá nhanh. Vui lòng chờ rồi thử lại.';

test.each<[(error: unknown) => string | null, unknown, string | null]>([
  [phoneSignupStartErrorMessage, api(429), tooFast],
  [phoneSignupStartErrorMessage, api(429, 'Daily LIMIT REACHED'), expect.stringContaining('đã gửi đủ SMS')],
  [phoneSignupStartErrorMessage, { status: 429, message: 'limit reached' }, tooFast],
  [phoneSignupStartErrorMessage, api(403, 'Request a new code'), expect.stringContaining('SMS đang tạm tắt')],
  [phoneSignupStartErrorMessage, api(0), noConnection],
  [phoneSignupStartErrorMessage, null, noConnection],
  [phoneSignupCompleteErrorMessage, api(403, 'Request a NEW code'), 'Mã đã hết hạn. Hãy gửi lại mã.'],
  [phoneSignupCompleteErrorMessage, api(400), 'Mật khẩu chưa đáp ứng yêu cầu bảo mật.'],
  [phoneResetErrorMessage, api(404), 'Không tìm thấy tài khoản dùng số này.'],
  [phoneResetErrorMessage, api(409), noConnection],
  [emailSignupStartBlockMessage, api(409), 'Email đã được đăng ký. Hãy đăng nhập hoặc dùng Quên mật khẩu.'],
  [emailSignupStartBlockMessage, api(0), null],
  [emailResetStartErrorMessage, api(404), 'Không tìm thấy tài khoản dùng email này.'],
  [firebasePhoneErrorMessage, { code: 'auth/invalid-verification-code' }, 'Mã chưa đúng.'],
  [firebasePhoneErrorMessage, { code: 'toString' }, 'Không gửi được mã SMS. Vui lòng thử lại.'],
  [firebasePhoneErrorMessage, 42, 'Không gửi được mã SMS. Vui lòng thử lại.'],
  [
    phoneSendErrorMessage,
    { code: 'quota-exceeded', status: 409 },
    expect.stringContaining('SMS đang quá tải'),
  ],
  [phoneSendErrorMessage, api(409), 'Số điện thoại đã được đăng ký. Hãy đăng nhập.'],
  [authErrorMessage, new AuthCallbackError('As it is'), 'As it is'],
  [authErrorMessage, api(401), noConnection],
  [authErrorMessage, backend(429, 'invalid_credentials'), tooFast],
  [authErrorMessage, backend(400, 'invalid_credentials'), 'Email, số điện thoại hoặc mật khẩu không đúng.'],
  [authErrorMessage, backend(400, 'auth/invalid_credentials'), expect.stringContaining('Không thể xác thực')],
  [authErrorMessage, backend(0), noConnection],
  [authErrorMessage, backend(503, 'unexpected_failure'), noConnection],
])('%p of %p', (message, error, sentence) => {
  expect(message(error)).toEqual(sentence);
});

test('what a failed code or a failed completion means for the form', () => {
  expect(isWrongCodeError(backend(403, 'otp_expired'))).toBe(true);
  expect(isExpiredCodeError(backend(403, 'otp_expired'))).toBe(false);
  expect(isExpiredCodeError({ code: 'auth/session-expired' })).toBe(true);
  expect([401, 404, 400, 409, 429, 0].filter((status) => phoneFlowRestartsFromPhone(api(status)))).toEqual([
    401, 404,
  ]);
});

/*
 * Turns errors of unknown shape into the Vietnamese text for the step that failed. Errors of the
 * phone and email steps are looked up by HTTP status, while SMS errors that carry a code are
 * looked up by that code. Where one status has two meanings, a predicate reads the message text
 * before the status table is used. Failed sign-ins take their own path through authErrorMessage,
 * which looks at the error's class first.
 */
import { AuthCallbackError, type BackendAuthError, isBackendAuthError } from './authErrors';
import { invalidLocalPhoneMessage } from './phoneNumbers';

export const signInUnavailableMessage = 'Đăng nhập chưa sẵn sàng. Bạn vẫn có thể sử dụng trên thiết bị.';
export const phoneAlreadyRegisteredMessage = 'Số điện thoại đã được đăng ký. Hãy đăng nhập.';
export const emailAlreadyRegisteredMessage = 'Email đã được đăng ký. Hãy đăng nhập hoặc dùng Quên mật khẩu.';
export const codeRestartMessage = 'Mã đã hết hạn. Hãy gửi lại mã.';
export const phoneNotRegisteredMessage = 'Không tìm thấy tài khoản dùng số này.';
export const emailNotRegisteredMessage = 'Không tìm thấy tài khoản dùng email này.';

export const connectionErrorMessage = 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.';
const tooManyRequestsMessage = 'Bạn thao tác quá nhanh. Vui lòng chờ rồi thử lại.';
const weakPasswordMessage = 'Mật khẩu chưa đáp ứng yêu cầu bảo mật.';
const smsSignupDisabledMessage = 'Đăng ký bằng SMS đang tạm tắt. Hãy đăng ký bằng email.';
const smsResetDisabledMessage = 'Khôi phục bằng SMS đang tạm tắt. Hãy dùng email.';

/**
 * Lookups are typed as string, but a status without an entry yields undefined at runtime, so the
 * readers need their ?? fallback.
 */
type StatusMessages = Record<number, string>;

/**
 * Accepts thrown values of any kind: null, undefined and primitives such as 42 give undefined
 * instead of failing on the property access.
 */
const readProperty = (error: unknown, name: string): unknown =>
  typeof error === 'object' && error !== null ? (error as Record<string, unknown>)[name] : undefined;

/** Returns the HTTP status of the error, or 0 if it has none. */
export function getErrorStatus(error: unknown) {
  // A status held as text, such as "429", also counts as 0. No status table here has an entry for
  // 0, so such errors reach the caller's fallback.
  const status = readProperty(error, 'status');
  return typeof status === 'number' ? status : 0;
}

/**
 * Removes a leading "auth/", so "auth/session-expired" and "session-expired" find the same entry.
 * A missing or non-string code gives a falsy result, which the SMS send functions use to switch to
 * the status.
 */
export function firebaseErrorCode(error: unknown) {
  const code = readProperty(error, 'code');
  return typeof code === 'string' ? code.replace(/^auth\//, '') : '';
}

export const isWrongCodeError = (error: unknown) =>
  // The sign-in service reports "otp_expired" even if the email code is wrong.
  ['invalid-verification-code', 'otp_expired'].includes(firebaseErrorCode(error));

/**
 * Leaves out "otp_expired", which isWrongCodeError claims, so no code matches both predicates.
 */
export const isExpiredCodeError = (error: unknown) =>
  ['session-expired', 'code-expired'].includes(firebaseErrorCode(error));

/**
 * Separates the two meanings of 403: with this text the code must be requested again, otherwise
 * the SMS step is turned off. Test it before a status table, or the user sees the "turned off"
 * message.
 */
export const isPhoneCodeRestartError = (error: unknown) =>
  getErrorStatus(error) === 403 && /request a new code/i.test(String(readProperty(error, 'message') ?? ''));

/** Returns true if the user must enter the phone number again. */
export const phoneFlowRestartsFromPhone = (error: unknown) =>
  isPhoneCodeRestartError(error) || [401, 404].includes(getErrorStatus(error));

/**
 * Separates a used-up SMS quota from ordinary throttling, which is also 429. Plain objects don't
 * count, even with the same text.
 */
const isSmsLimitReached = (error: unknown) =>
  getErrorStatus(error) === 429 && error instanceof Error && /limit reached/i.test(error.message);

const appNotVerifiedMessage =
  'Không xác minh được ứng dụng để gửi SMS. Hãy cập nhật TanDry hoặc đăng ký bằng email.';

/**
 * Keys have no "auth/" prefix because firebaseErrorCode strips it before the lookup.
 */
const messagesByFirebaseError: Record<string, string> = {
  'invalid-phone-number': invalidLocalPhoneMessage,
  'missing-phone-number': invalidLocalPhoneMessage,
  'too-many-requests': 'Bạn đã yêu cầu mã quá nhiều lần. Vui lòng thử lại sau.',
  'quota-exceeded': 'Hệ thống SMS đang quá tải. Hãy thử lại sau hoặc đăng ký bằng email.',
  'invalid-verification-code': 'Mã chưa đúng.',
  'session-expired': codeRestartMessage,
  'code-expired': codeRestartMessage,
  'operation-not-allowed': 'Đăng ký bằng số điện thoại chưa được bật. Hãy đăng ký bằng email.',
  'missing-client-identifier': appNotVerifiedMessage,
  'app-not-authorized': appNotVerifiedMessage,
  'invalid-app-credential': appNotVerifiedMessage,
  'missing-app-credential': appNotVerifiedMessage,
  'network-request-failed': connectionErrorMessage,
  'instant-unavailable': 'Chưa xác minh tự động được số này. Hãy gửi lại mã.',
};

/**
 * Checks own keys only, because a code such as "toString" would otherwise return a function
 * inherited from Object.prototype.
 */
const findMessage = (messages: Record<string, string>, code: string) =>
  Object.hasOwn(messages, code) ? messages[code] : undefined;

export const firebasePhoneErrorMessage = (error: unknown) =>
  findMessage(messagesByFirebaseError, firebaseErrorCode(error)) ??
  'Không gửi được mã SMS. Vui lòng thử lại.';

/**
 * Every status that the step's table lacks becomes the connection message. For example, 409 during
 * a phone reset has no entry and ends here, as does 500.
 */
const getMessageByStatus = (error: unknown, messages: StatusMessages) =>
  messages[getErrorStatus(error)] ?? connectionErrorMessage;

/**
 * The quota check must come first, since the 429 entry would otherwise hide it. A 403 always means
 * "turned off" at this step, whatever its message says.
 */
export const phoneSignupStartErrorMessage = (error: unknown) =>
  isSmsLimitReached(error)
    ? 'Hôm nay TanDry đã gửi đủ SMS. Hãy thử lại vào ngày mai hoặc đăng ký bằng email.'
    : getMessageByStatus(error, {
        400: invalidLocalPhoneMessage,
        403: smsSignupDisabledMessage,
        409: phoneAlreadyRegisteredMessage,
        429: tooManyRequestsMessage,
      });

export const phoneResetStartErrorMessage = (error: unknown) =>
  isSmsLimitReached(error)
    ? 'Hôm nay TanDry đã gửi đủ SMS. Hãy thử lại vào ngày mai hoặc dùng email.'
    : getMessageByStatus(error, {
        400: invalidLocalPhoneMessage,
        403: smsResetDisabledMessage,
        404: phoneNotRegisteredMessage,
        429: tooManyRequestsMessage,
      });

/**
 * Here 400 is reported as a weak password, whereas the start step reports it as an invalid phone
 * number.
 */
export const phoneSignupCompleteErrorMessage = (error: unknown) =>
  isPhoneCodeRestartError(error)
    ? codeRestartMessage
    : getMessageByStatus(error, {
        400: weakPasswordMessage,
        401: 'Phiên xác thực số điện thoại đã hết hạn. Hãy đăng ký lại.',
        403: smsSignupDisabledMessage,
        409: phoneAlreadyRegisteredMessage,
        429: tooManyRequestsMessage,
      });

export const phoneResetErrorMessage = (error: unknown) =>
  isPhoneCodeRestartError(error)
    ? codeRestartMessage
    : getMessageByStatus(error, {
        400: weakPasswordMessage,
        401: 'Phiên xác thực số điện thoại đã hết hạn. Hãy gửi lại mã.',
        403: smsResetDisabledMessage,
        404: phoneNotRegisteredMessage,
        429: tooManyRequestsMessage,
      });

/** Returns the error message for an SMS that could not be sent. */
export const phoneSendErrorMessage = (error: unknown) =>
  firebaseErrorCode(error) ? firebasePhoneErrorMessage(error) : phoneSignupStartErrorMessage(error);

/**
 * A code takes precedence over the status, so { code: 'quota-exceeded', status: 409 } gives the
 * quota text. An unknown code gives the general SMS text and the status is not consulted.
 */
export const phoneResetSendErrorMessage = (error: unknown) =>
  firebaseErrorCode(error) ? firebasePhoneErrorMessage(error) : phoneResetStartErrorMessage(error);

/**
 * Only these four statuses stop the sign-up. For others, such as 0 or 500,
 * emailSignupStartBlockMessage returns null.
 */
const emailSignupErrorMessages: StatusMessages = {
  400: 'Email không hợp lệ.',
  403: 'Đăng ký bằng email đang tạm tắt. Hãy thử cách khác.',
  409: emailAlreadyRegisteredMessage,
  429: tooManyRequestsMessage,
};

/** Returns an error message if the user can't continue the sign-up, or null if the user can. */
export const emailSignupStartBlockMessage = (error: unknown): string | null =>
  emailSignupErrorMessages[getErrorStatus(error)] ?? null;

/**
 * Unlike emailSignupStartBlockMessage, this gives a text for every error, with the connection
 * message as the fallback.
 */
export const emailResetStartErrorMessage = (error: unknown) =>
  getMessageByStatus(error, {
    400: 'Email không hợp lệ.',
    403: 'Khôi phục bằng email đang tạm tắt. Hãy thử cách khác.',
    404: emailNotRegisteredMessage,
    429: tooManyRequestsMessage,
  });

/**
 * Looked up with the unchanged error code, so keys must match it exactly, underscores included.
 */
const messagesByAuthError: Record<string, string> = {
  email_not_confirmed: 'Email chưa được xác nhận. Hãy kiểm tra hộp thư.',
  otp_expired: 'Mã xác nhận không đúng hoặc đã hết hạn.',
  invalid_credentials: 'Email, số điện thoại hoặc mật khẩu không đúng.',
  weak_password: weakPasswordMessage,
  same_password: 'Mật khẩu mới phải khác mật khẩu cũ.',
};

/** Returns true if the server didn't reply or had an internal error. */
const isServiceUnavailable = ({ status }: BackendAuthError) =>
  status === 0 || (status !== undefined && status >= 500);

/** Returns the error message that the user sees after a failed sign-in. */
export function authErrorMessage(error: unknown): string {
  // Must precede the next check: this class lacks the __isAuthError mark, so its message would be
  // replaced by the connection text.
  if (error instanceof AuthCallbackError) return error.message;
  // Errors of other classes end here too, so an ApiError with status 401 gives the connection
  // message. A backend error without a status does not count as unavailable and goes on to the
  // code lookup.
  if (!isBackendAuthError(error) || isServiceUnavailable(error)) return connectionErrorMessage;
  // Checked before the code, so 429 with "invalid_credentials" asks the user to wait and doesn't
  // blame the password.
  if (error.status === 429) return tooManyRequestsMessage;
  return (
    findMessage(messagesByAuthError, error.code ?? '') ??
    'Không thể xác thực. Hãy kiểm tra thông tin và thử lại.'
  );
}

/*
 * Passes each error to `apiErrorMessage` in Vietnamese and then in English, to check which errors
 * get their own message and which get the untranslated fallback.
 */
import { apiErrorMessage } from './apiErrorMessage';
import { i18n } from './translator';

/**
 * Sets the name and a numeric `status`, because the tested code recognizes the error by these and
 * not by its class.
 */
const apiError = (status: number) => Object.assign(new Error('Refused'), { name: 'ApiError', status });
const fallback = 'Không tải được danh sách tài khoản.';

// The language is shared state and each case leaves it at English, so the next case would fail its
// Vietnamese check without this reset.
afterEach(() => i18n.setLanguage('vi'));

test.each([
  [
    apiError(0),
    'Chưa có kết nối. Dữ liệu đã lưu vẫn có thể sử dụng.',
    "You're offline. You can still use saved data.",
  ],
  [
    apiError(401),
    'Phiên đăng nhập đã hết hạn. Vui lòng đăng nhập lại.',
    'Your session has expired. Please sign in again.',
  ],
  [
    apiError(403),
    'Bạn không có quyền thực hiện thao tác này.',
    "You don't have permission to perform this action.",
  ],
  [
    apiError(503),
    'Chưa thể hoàn tất lúc này. Vui lòng thử lại sau.',
    'Could not complete this now. Please try again later.',
  ],
  [apiError(404), fallback, fallback],
  [new Error('Refused'), fallback, fallback],
  [undefined, fallback, fallback],
])('explains a failed request in Vietnamese and English: %p', (error, vietnamese, english) => {
  expect(apiErrorMessage(error, fallback)).toBe(vietnamese);
  i18n.setLanguage('en');
  expect(apiErrorMessage(error, fallback)).toBe(english);
});

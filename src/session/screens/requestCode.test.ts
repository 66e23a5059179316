import type { PhoneAuthState } from '@/src/platform/phoneAuth';
import { setPhoneAuthDriver } from '@/testing/platform/phoneAuth';
import { ApiError } from '../apiClient';
import { emailResetDelivery } from '../emailCodeDelivery';
import { requestCode } from './requestCode';

const mockStart = jest.fn();
jest.mock('../tandryApi', () => ({
  tandryApi: {
    emailSignupStart: () => mockStart(),
    emailResetStart: () => mockStart(),
    phoneSignupStart: () => mockStart(),
    phoneResetStart: () => mockStart(),
  },
}));

/** The reply of the fake SMS service. */
let sms: PhoneAuthState;
beforeEach(() => {
  jest.spyOn(console, 'info').mockImplementation(() => {});
  sms = { state: 'sent', verificationId: 'id', code: null };
  setPhoneAuthDriver({
    verifyPhoneNumber: (_phone, _seconds, _again, onState) => onState(sms),
    signInWithCode: async () => 'proof',
    currentIdToken: async () => null,
    instantIdToken: async () => null,
    cleanup: async () => {},
  });
});

test.each([
  ['signup', 'email', 409, 'Email đã được đăng ký. Hãy đăng nhập hoặc dùng Quên mật khẩu.', true],
  ['signup', 'phone', 409, 'Số điện thoại đã được đăng ký. Hãy đăng nhập.', false],
  ['reset', 'email', 404, 'Không tìm thấy tài khoản dùng email này.', true],
  ['reset', 'email', 0, 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.', false],
  ['reset', 'phone', 404, 'Không tìm thấy tài khoản dùng số này.', true],
] as const)(
  'shows the correct error message if no code can be sent (%s by %s)',
  async (purpose, method, status, message, isFieldInvalid) => {
    mockStart.mockRejectedValueOnce(new ApiError('', status));
    const result = await requestCode(purpose, method, 'destination');
    expect(result).toEqual({ type: 'rejected', message, isFieldInvalid });
  },
);

test('the user can continue the sign-up by email after a server error', async () => {
  mockStart.mockRejectedValueOnce(new ApiError('', 500));
  expect(await requestCode('signup', 'email', 'an@tandry.test')).toEqual({ type: 'allowed' });
});

test('the user can still enter the code from the last email', async () => {
  const address = 'an@tandry.test';
  mockStart.mockRejectedValue(new ApiError('', 429));
  expect(await requestCode('reset', 'email', address)).toMatchObject({ type: 'rejected' });
  emailResetDelivery.start(address, async () => {});
  await emailResetDelivery.delivered();
  expect(await requestCode('reset', 'email', address)).toEqual({ type: 'already-sent' });
  mockStart.mockReset();
});

test('waits until the SMS with the code is sent', async () => {
  expect(await requestCode('signup', 'phone', '+84912345678')).toEqual({ type: 'allowed' });
  sms = { state: 'error', verificationId: null, code: null, error: { code: 'auth/quota-exceeded' } };
  expect(await requestCode('signup', 'phone', '+84987654321')).toMatchObject({
    type: 'rejected',
    message: 'Hệ thống SMS đang quá tải. Hãy thử lại sau hoặc đăng ký bằng email.',
  });
});

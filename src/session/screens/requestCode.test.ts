import type { PhoneProofState } from '@/src/platform/phoneAuth';
import { setPhoneProof } from '@/testing/platform/phoneAuth';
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

/** What the SMS service says to a request. */
let sms: PhoneProofState;
beforeEach(() => {
  jest.spyOn(console, 'info').mockImplementation(() => {});
  sms = { state: 'sent', verificationId: 'id', code: null };
  setPhoneProof({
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
] as const)('%s by %s, refused with %d', async (purpose, method, status, message, blamesField) => {
  mockStart.mockRejectedValueOnce(new ApiError('', status));
  const answer = await requestCode(purpose, method, 'destination');
  expect(answer).toEqual({ type: 'refused', message, blamesField });
});

test('a new account by e-mail does not wait for a server that cannot say whether it may', async () => {
  mockStart.mockRejectedValueOnce(new ApiError('', 500));
  expect(await requestCode('signup', 'email', 'an@tandry.test')).toEqual({ type: 'granted' });
});

test('whoever asks too soon for another code by e-mail can type the one that has come', async () => {
  const address = 'an@tandry.test';
  mockStart.mockRejectedValue(new ApiError('', 429));
  expect(await requestCode('reset', 'email', address)).toMatchObject({ type: 'refused' });
  emailResetDelivery.start(address, async () => {});
  await emailResetDelivery.delivered();
  expect(await requestCode('reset', 'email', address)).toEqual({ type: 'sent-before' });
  mockStart.mockReset();
});

test('a number gets its code before the answer, or the reason why it got none', async () => {
  expect(await requestCode('signup', 'phone', '+84912345678')).toEqual({ type: 'granted' });
  sms = { state: 'error', verificationId: null, code: null, error: { code: 'auth/quota-exceeded' } };
  expect(await requestCode('signup', 'phone', '+84987654321')).toMatchObject({
    type: 'refused',
    message: 'Hệ thống SMS đang quá tải. Hãy thử lại sau hoặc đăng ký bằng email.',
  });
});

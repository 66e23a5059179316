import { act, fireEvent, screen } from '@testing-library/react-native';
import type { PhoneProofState } from '@/src/platform/phoneAuth';
import { setPhoneProof } from '@/testing/platform/phoneAuth';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { phoneSignup } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import { VerifyCode } from './VerifyCode';

const mockRouter = { replace: jest.fn(), dismissTo: jest.fn() };
jest.mock('expo-router', () => ({ usePathname: () => '/verify-code', useRouter: () => mockRouter }));
jest.mock('../tandryApi', () => ({ tandryApi: { phoneSignupStart: async () => ({}) } }));

const number = '+84912345678';
const sent: PhoneProofState = { state: 'sent', verificationId: 'id', code: null };
let report: (state: PhoneProofState) => void;
const signInWithCode = jest.fn();
const instantIdToken = jest.fn();

async function waitForCode() {
  setPhoneProof({
    verifyPhoneNumber(_phone, _seconds, _again, onState) {
      report = onState;
      onState(sent);
    },
    signInWithCode,
    instantIdToken,
    currentIdToken: async () => null,
    cleanup: async () => {},
  });
  await startAndAwaitDelivery(phoneSignup, number);
  await renderScreen(
    <WithAuth>
      <VerifyCode channel="phone" purpose="signup" destination={number} />
    </WithAuth>,
  );
}

const field = () => screen.getByLabelText('Mã xác thực 6 số');
const type = (code: string) => fireEvent.changeText(field(), code);

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'info').mockImplementation(() => {});
  signInWithCode.mockReset().mockRejectedValue({ code: 'auth/invalid-verification-code' });
  instantIdToken.mockReset().mockResolvedValue('proof');
  mockRouter.replace.mockClear();
});
afterEach(() => jest.useRealTimers());

test('a refused code is sent again only when asked for, and five of them close the form for a while', async () => {
  await waitForCode();
  await type('111111');
  await type('111111');
  expect(signInWithCode).toHaveBeenCalledTimes(1);
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  screen.getByText('Mã chưa đúng. Bạn còn 3 lần thử.');
  for (const code of ['222222', '333333', '444444']) await type(code);
  screen.getByText('Bạn đã nhập sai quá nhiều lần. Hãy gửi lại mã.');
  expect(field().props.editable).toBe(false);
  screen.getByText('Có thể gửi lại sau 5:00');
});

test('a code may be pasted with the blanks around it', async () => {
  await waitForCode();
  expect(field().props.maxLength).toBeUndefined();
  await type(' 123 456\n');
  expect(signInWithCode).toHaveBeenCalledWith('id', '123456');
});

test('what happens twice is told twice', async () => {
  signInWithCode.mockRejectedValue({ code: 'auth/network-request-failed' });
  const sentence = 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.';
  await waitForCode();
  await type('111111');
  await fireEvent.press(screen.getAllByRole('button', { name: 'Đóng' })[0]!);
  expect(screen.queryByText(sentence)).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  screen.getByText(sentence);
});

test('a code whose check was interrupted is not called wrong, and can be replaced at once', async () => {
  signInWithCode.mockRejectedValueOnce({ code: 'auth/network-request-failed' });
  signInWithCode.mockRejectedValueOnce({ code: 'auth/session-expired' });
  await waitForCode();
  await type('123456');
  screen.getByText('Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.');
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  screen.getByText(/^Kết nối bị ngắt lúc kiểm tra mã này/);
  await act(() => jest.advanceTimersByTime(1000));
  await fireEvent.press(screen.getByText('Gửi lại mã'));
  await screen.findByText('Mã mới đã được gửi.');
  await type('123456');
  screen.getByText('Mã chưa đúng. Bạn còn 4 lần thử.');
});

test('a new message may bring the same code, which counts anew', async () => {
  await waitForCode();
  await type('111111');
  await act(() => jest.advanceTimersByTime(302_000));
  screen.getByText('Mã đã hết hạn. Hãy gửi lại mã.');
  await fireEvent.press(screen.getByText('Gửi lại mã'));
  await screen.findByText('Mã mới đã được gửi.');
  await type('111111');
  screen.getByText('Mã chưa đúng. Bạn còn 4 lần thử.');
});

test.each([
  ['reads the code from the SMS', '123456'],
  ['proves the number without a code', null],
])('the phone %s, and the password comes next', async (_, code) => {
  signInWithCode.mockResolvedValue('proof');
  await waitForCode();
  await act(async () => report({ state: 'verified', verificationId: 'id', code }));
  expect(signInWithCode.mock.calls).toEqual(code ? [['id', code]] : []);
  expect(mockRouter.replace.mock.calls).toEqual([['/(auth)/create-password']]);
});

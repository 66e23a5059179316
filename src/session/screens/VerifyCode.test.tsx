/*
 * Tests code entry for a phone sign-up, with a fake phone driver behind the `phoneSignup` flow.
 * `renderWithSentCode` starts the flow, waits for the driver to report a sent code and only then
 * renders, so each test begins at the code field. The sign-in mocks decide how a check ends, and
 * fake timers let the tests pass the waiting times at once.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { PhoneAuthState } from '@/src/platform/phoneAuth';
import { setPhoneAuthDriver } from '@/testing/platform/phoneAuth';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { phoneSignup } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import { VerifyCode } from './VerifyCode';

const mockRouter = { replace: jest.fn(), dismissTo: jest.fn() };
jest.mock('expo-router', () => ({ usePathname: () => '/verify-code', useRouter: () => mockRouter }));
jest.mock('../tandryApi', () => ({ tandryApi: { phoneSignupStart: async () => ({}) } }));

const number = '+84912345678';
const sent: PhoneAuthState = { state: 'sent', verificationId: 'id', code: null };
/**
 * Holds the callback that the flow gave to the driver, so a test can report a later state itself.
 */
let report: (state: PhoneAuthState) => void;
const signInWithCode = jest.fn();
const instantIdToken = jest.fn();

async function renderWithSentCode() {
  setPhoneAuthDriver({
    verifyPhoneNumber(_phone, _seconds, _again, onState) {
      report = onState;
      // Reports during the call, so the delivery is known without moving the fake clock.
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
/**
 * Replaces the whole value at once, as a paste does. Six digits start the check without a press on
 * the button.
 */
const typeCode = (code: string) => fireEvent.changeText(field(), code);

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(console, 'info').mockImplementation(() => {});
  // A wrong code is the default answer, and tests override it when they need another. `mockReset`
  // also drops one-time answers left over from an earlier test.
  signInWithCode.mockReset().mockRejectedValue({ code: 'auth/invalid-verification-code' });
  instantIdToken.mockReset().mockResolvedValue('proof');
  mockRouter.replace.mockClear();
});
afterEach(() => jest.useRealTimers());

test('the user can enter at most five wrong codes', async () => {
  await renderWithSentCode();
  await typeCode('111111');
  // Entering the same wrong digits again starts no second check and costs no attempt; the button
  // below does check them again.
  await typeCode('111111');
  expect(signInWithCode).toHaveBeenCalledTimes(1);
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  // Two checks have failed by now, so 5 - 2 = 3 attempts are left.
  screen.getByText('Mã chưa đúng. Bạn còn 3 lần thử.');
  // These three failures bring the total to five, which locks the field.
  for (const code of ['222222', '333333', '444444']) await typeCode(code);
  screen.getByText('Bạn đã nhập sai quá nhiều lần. Hãy gửi lại mã.');
  expect(field().props.editable).toBe(false);
  screen.getByText('Có thể gửi lại sau 5:00');
});

test('the user can paste a code that contains spaces', async () => {
  await renderWithSentCode();
  // A limit of 6 would cut this paste to " 123 4" before the spaces are removed, and two digits
  // would be lost.
  expect(field().props.maxLength).toBeUndefined();
  await typeCode(' 123 456\n');
  expect(signInWithCode).toHaveBeenCalledWith('id', '123456');
});

test('shows the error message again if the same error happens again', async () => {
  signInWithCode.mockRejectedValue({ code: 'auth/network-request-failed' });
  const sentence = 'Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.';
  await renderWithSentCode();
  await typeCode('111111');
  await fireEvent.press(screen.getAllByRole('button', { name: 'Đóng' })[0]!);
  // Proves that the message is gone, so the one found below comes from the second failure.
  expect(screen.queryByText(sentence)).toBeNull();
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  screen.getByText(sentence);
});

test('the user needs a new code if the connection fails during the check', async () => {
  signInWithCode.mockRejectedValueOnce({ code: 'auth/network-request-failed' });
  signInWithCode.mockRejectedValueOnce({ code: 'auth/session-expired' });
  await renderWithSentCode();
  await typeCode('123456');
  screen.getByText('Không kết nối được dịch vụ. Hãy kiểm tra mạng và thử lại.');
  await fireEvent.press(screen.getByRole('button', { name: 'Xác thực' }));
  // The same digits were already sent in a check that lost its connection, so the expired session
  // is explained by that break.
  screen.getByText(/^Kết nối bị ngắt lúc kiểm tra mã này/);
  await act(() => jest.advanceTimersByTime(1000));
  await fireEvent.press(screen.getByText('Gửi lại mã'));
  await screen.findByText('Mã mới đã được gửi.');
  await typeCode('123456');
  // Both one-time errors are used up, so the default wrong-code answer applies. The new code
  // starts with five attempts again, and this failure leaves four.
  screen.getByText('Mã chưa đúng. Bạn còn 4 lần thử.');
});

test('accepts a new code with the same digits as the last one', async () => {
  await renderWithSentCode();
  await typeCode('111111');
  // This is 5 minutes and 2 seconds, enough for the code to expire.
  await act(() => jest.advanceTimersByTime(302_000));
  screen.getByText('Mã đã hết hạn. Hãy gửi lại mã.');
  await fireEvent.press(screen.getByText('Gửi lại mã'));
  await screen.findByText('Mã mới đã được gửi.');
  // The memory of the last digits must not outlive the old code, or this entry would be ignored.
  await typeCode('111111');
  screen.getByText('Mã chưa đúng. Bạn còn 4 lần thử.');
});

test.each([
  ['with the code from the SMS', '123456'],
  ['without a code', null],
])('the user can choose a password after verifying the phone number (%s)', async (_, code) => {
  signInWithCode.mockResolvedValue('proof');
  await renderWithSentCode();
  // A report with a code leads to a sign-in with that code. With null there is nothing to sign in
  // with, so `signInWithCode` stays unused and `instantIdToken` supplies the proof.
  await act(async () => report({ state: 'verified', verificationId: 'id', code }));
  expect(signInWithCode.mock.calls).toEqual(code ? [['id', code]] : []);
  // Expects exactly one navigation, and `replace` keeps the used code page out of the back
  // history.
  expect(mockRouter.replace.mock.calls).toEqual([['/(auth)/create-password']]);
});

/*
 * Tests the password step by rendering `CreatePasswordScreen` with a chosen auth context, a fake
 * router and a fake API. Redirects and `dismissTo` calls land in the same mock, so a test can read
 * the destination whichever way the screen took. The phone test drives the `phoneReset` flow
 * through a fake driver and must bring it to the verified step before rendering.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { setPhoneAuthDriver } from '@/testing/platform/phoneAuth';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { ApiError } from '../apiClient';
import { phoneReset } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import type { AuthContextValue } from '../useAuth';
import { CreatePasswordScreen } from './CreatePasswordScreen';

const mockNavigate = jest.fn();
/**
 * The hook returns this same object on each render, so an effect that depends on `router` does not
 * run again after a plain re-render.
 */
const mockRouter = { dismissTo: mockNavigate };
jest.mock('expo-router', () => ({
  usePathname: () => '/create-password',
  useRouter: () => mockRouter,
  Redirect: ({ href }: { href: string }) => {
    mockNavigate(href);
    return null;
  },
}));
const mockReset = jest.fn();
const mockCancel = jest.fn();
jest.mock('../tandryApi', () => ({
  tandryApi: {
    phoneResetStart: async () => ({}),
    // The arrow function looks up the mock when it is called. Jest moves `jest.mock` above the
    // `const` lines, so a direct reference could be read before it has a value.
    phoneReset: () => mockReset(),
    emailSignupCancel: (token: string) => mockCancel(token),
  },
}));

const renderPasswordScreen = (purpose: 'signup' | 'reset', auth: Partial<AuthContextValue> = {}) =>
  renderScreen(
    <WithAuth {...auth}>
      <CreatePasswordScreen purpose={purpose} />
    </WithAuth>,
  );

const typePassword = async (password: string, confirmation = password) => {
  await fireEvent.changeText(screen.getByLabelText('Mật khẩu mới'), password);
  await fireEvent.changeText(screen.getByLabelText('Nhập lại mật khẩu'), confirmation);
};
const press = (name: string, role = 'button') => fireEvent.press(screen.getByRole(role, { name }));

beforeEach(() => {
  jest.clearAllMocks();
  jest.spyOn(console, 'info').mockImplementation(() => {});
});

test.each([
  ['signup', null, '/(auth)/register'],
  ['reset', null, '/(auth)/forgot-password'],
  ['signup', createSession(lanId), '/'],
  ['reset', createSession(lanId), '/'],
] as const)('opens another page if the user needs no new password (%s)', async (purpose, session, target) => {
  await renderPasswordScreen(purpose, { session });
  expect(mockNavigate.mock.calls[0]).toEqual([target]);
});

test('saves the password only once after a double tap', async () => {
  // This promise never settles, so the second tap arrives while the first save is still running.
  const completePasswordSetup = jest.fn(() => new Promise<void>(() => {}));
  await renderPasswordScreen('signup', {
    session: createSession(lanId),
    passwordSetupRequired: true,
    completePasswordSetup,
  });
  // The entries differ only in `Bo` and `bo`, so the comparison must respect case.
  await typePassword('Pho-Bo-2026!', 'Pho-bo-2026!');
  await press('Hoàn tất');
  screen.getByText('Mật khẩu xác nhận không khớp.');

  await typePassword('Pho-Bo-2026!');
  const button = screen.getByRole('button', { name: 'Hoàn tất' });
  // Both clicks happen inside one `act`, before React can render a disabled button, so the guard
  // against a second save cannot depend on a new render.
  await act(() => {
    button.props.onClick();
    button.props.onClick();
  });
  expect(completePasswordSetup.mock.calls).toEqual([['Pho-Bo-2026!']]);
});

test('the user can cancel a sign-up while offline', async () => {
  mockCancel.mockRejectedValue(new ApiError('', 0));
  const signOut = jest.fn(async () => {});
  const session = createSession(lanId);
  // The form needs this flag to treat the session as an unfinished sign-up; without it the link
  // would read "Đăng xuất".
  session.user.user_metadata = { password_setup_required: true };
  await renderPasswordScreen('signup', { session, passwordSetupRequired: true, signOut });
  await press('Hủy đăng ký', 'link');
  expect(mockCancel).toHaveBeenCalledWith(session.access_token);
  // The rejected cancel request must not keep the user signed in.
  expect(signOut).toHaveBeenCalled();
});

test('opens the previous page if the phone number has no account', async () => {
  setPhoneAuthDriver({
    verifyPhoneNumber: (_phone, _seconds, _again, onState) =>
      onState({ state: 'sent', verificationId: 'id', code: null }),
    signInWithCode: async () => 'proof',
    currentIdToken: async () => null,
    instantIdToken: async () => null,
    cleanup: async () => {},
  });
  // The code must be sent and then confirmed before the screen appears, because an idle flow leads
  // to a redirect instead of the form.
  await startAndAwaitDelivery(phoneReset, '+84912345678');
  await phoneReset.confirm('123456');
  await renderPasswordScreen('reset');
  mockReset.mockRejectedValueOnce(new ApiError('', 404));
  await typePassword('Pho-Bo-2026!');
  await press('Đặt lại mật khẩu');
  screen.getByText('Không tìm thấy tài khoản dùng số này.');
  await press('Gửi lại mã');
  expect(phoneReset.snapshot().step).toBe('idle');
  expect(mockNavigate).toHaveBeenCalledWith('/(auth)/forgot-password');
});

import { act, fireEvent, screen } from '@testing-library/react-native';
import { setPhoneProof } from '@/testing/platform/phoneAuth';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { ApiError } from '../apiClient';
import { phoneReset } from '../phoneFlows';
import { startAndAwaitDelivery } from '../phoneVerification';
import type { AuthContextValue } from '../useAuth';
import { CreatePasswordScreen } from './CreatePasswordScreen';

const mockGo = jest.fn();
const mockRouter = { dismissTo: mockGo };
jest.mock('expo-router', () => ({
  usePathname: () => '/create-password',
  useRouter: () => mockRouter,
  Redirect: ({ href }: { href: string }) => {
    mockGo(href);
    return null;
  },
}));
const mockReset = jest.fn();
const mockCancel = jest.fn();
jest.mock('../tandryApi', () => ({
  tandryApi: {
    phoneResetStart: async () => ({}),
    phoneReset: () => mockReset(),
    emailSignupCancel: (token: string) => mockCancel(token),
  },
}));

const show = (purpose: 'signup' | 'reset', auth: Partial<AuthContextValue> = {}) =>
  renderScreen(
    <WithAuth {...auth}>
      <CreatePasswordScreen purpose={purpose} />
    </WithAuth>,
  );

const type = async (password: string, again = password) => {
  await fireEvent.changeText(screen.getByLabelText('Mật khẩu mới'), password);
  await fireEvent.changeText(screen.getByLabelText('Nhập lại mật khẩu'), again);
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
] as const)('with no password to set (%s) it leads on', async (purpose, session, target) => {
  await show(purpose, { session });
  expect(mockGo.mock.calls[0]).toEqual([target]);
});

test('a password is checked first, and saved once however often the button is tapped', async () => {
  const completePasswordSetup = jest.fn(() => new Promise<void>(() => {}));
  await show('signup', { session: createSession(lanId), passwordSetupRequired: true, completePasswordSetup });
  await type('Pho-Bo-2026!', 'Pho-bo-2026!');
  await press('Hoàn tất');
  screen.getByText('Mật khẩu xác nhận không khớp.');

  await type('Pho-Bo-2026!');
  const button = screen.getByRole('button', { name: 'Hoàn tất' });
  await act(() => {
    button.props.onClick();
    button.props.onClick();
  });
  expect(completePasswordSetup.mock.calls).toEqual([['Pho-Bo-2026!']]);
});

test('giving up an unfinished sign-up undoes it, and signs out in any case', async () => {
  mockCancel.mockRejectedValue(new ApiError('', 0));
  const signOut = jest.fn(async () => {});
  const session = createSession(lanId);
  session.user.user_metadata = { password_setup_required: true };
  await show('signup', { session, passwordSetupRequired: true, signOut });
  await press('Hủy đăng ký', 'link');
  expect(mockCancel).toHaveBeenCalledWith(session.access_token);
  expect(signOut).toHaveBeenCalled();
});

test('a proven number without an account leads back to the number', async () => {
  setPhoneProof({
    verifyPhoneNumber: (_phone, _seconds, _again, onState) =>
      onState({ state: 'sent', verificationId: 'id', code: null }),
    signInWithCode: async () => 'proof',
    currentIdToken: async () => null,
    instantIdToken: async () => null,
    cleanup: async () => {},
  });
  await startAndAwaitDelivery(phoneReset, '+84912345678');
  await phoneReset.confirm('123456');
  await show('reset');
  mockReset.mockRejectedValueOnce(new ApiError('', 404));
  await type('Pho-Bo-2026!');
  await press('Đặt lại mật khẩu');
  screen.getByText('Không tìm thấy tài khoản dùng số này.');
  await press('Gửi lại mã');
  expect(phoneReset.snapshot().step).toBe('idle');
  expect(mockGo).toHaveBeenCalledWith('/(auth)/forgot-password');
});

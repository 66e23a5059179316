import { act, render } from '@testing-library/react-native';
import { ApiError } from './apiClient';
import { PendingPhoneAttach } from './PendingPhoneAttach';
import { AuthContext, type AuthContextValue } from './useAuth';

const mockAttach = jest.fn();
const mockUpdateUser = jest.fn();
jest.mock('./tandryApi', () => ({
  tandryApi: { accountPhone: (...args: unknown[]) => mockAttach(...args) },
}));
jest.mock('./supabase', () => ({
  supabase: async () => ({ auth: { updateUser: mockUpdateUser } }),
  unwrapReply: async (reply: unknown) => reply,
}));

const withPendingPhone = (pending_phone: unknown, access_token: string) => {
  const user = { id: 'an', user_metadata: { pending_phone } };
  const session = { access_token, refresh_token: 'r', token_type: 'bearer', user };
  const value: Partial<AuthContextValue> = { session };
  return (
    <AuthContext.Provider value={value as AuthContextValue}>
      <PendingPhoneAttach />
    </AuthContext.Provider>
  );
};

beforeEach(() => {
  mockAttach.mockReset().mockResolvedValue({});
  mockUpdateUser.mockReset().mockResolvedValue({});
});

test("adds the phone number to the user's account only once", async () => {
  mockAttach.mockRejectedValueOnce(new ApiError('', 0));
  const { rerender } = await render(withPendingPhone('+84912345678', 'first'));
  await act(() => rerender(withPendingPhone('+84912345678', 'first')));
  expect(mockAttach.mock.calls).toEqual([['first', { phone: '+84912345678' }]]);
  expect(mockUpdateUser).not.toHaveBeenCalled();

  await act(() => rerender(withPendingPhone('+84912345678', 'second')));
  await act(() => rerender(withPendingPhone('+84912345678', 'third')));
  expect(mockAttach).toHaveBeenCalledTimes(2);
  expect(mockUpdateUser).toHaveBeenCalledWith({ data: { pending_phone: null } });
});

test("does not add an invalid phone number to the user's account", async () => {
  mockAttach.mockRejectedValue(new ApiError('', 409));
  await render(withPendingPhone('+84912345678', 'token'));
  expect(mockUpdateUser).toHaveBeenCalledTimes(1);
  await render(withPendingPhone('0912345678', 'token'));
  expect(mockAttach).toHaveBeenCalledTimes(1);
});

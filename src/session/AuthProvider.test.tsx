import { act, renderHook } from '@testing-library/react-native';
import { testPhone } from '@/testing/testPhone';
import { AuthProvider } from './AuthProvider';
import { useAuth } from './useAuth';

test('without a server, the user can only use device-only mode', async () => {
  const { result } = await renderHook(useAuth, { wrapper: AuthProvider });
  expect(result.current).toMatchObject({
    configured: false,
    loading: false,
    session: null,
    localMode: false,
  });
  await act(() => result.current.enterLocalMode());
  expect(result.current.localMode).toBe(true);
  expect(testPhone.secrets.get('tandry_local_mode_v1')).toBe('true');

  const missing = 'Supabase public configuration is missing.';
  await expect(result.current.signIn('an@example.com', 'password')).rejects.toThrow(missing);
  await expect(result.current.signOut()).rejects.toThrow(missing);
  await expect(result.current.signIn('0912345678', 'password')).rejects.toMatchObject({ status: 503 });
  await act(() => result.current.leaveLocalMode());
  expect(result.current.localMode).toBe(false);
});

test('useAuth throws an error if it is used outside AuthProvider', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  await expect(renderHook(useAuth)).rejects.toThrow('useAuth must be used inside AuthProvider.');
});

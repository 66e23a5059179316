import { fakeDevice } from '@/testing/platform/device';
import { getGoogleIdToken, nativeGoogleOutcome } from './googleSignIn';

test.each([
  [{ type: 'success', data: { idToken: 'proof' } }, 'token'],
  [{ type: 'success', data: { idToken: ' ' } }, 'fallback'],
  [{ type: 'success', data: null }, 'fallback'],
  [{ type: 'cancelled', data: null }, 'cancelled'],
  [{ code: 12501 }, 'cancelled'],
  [{ code: '10' }, 'fallback'],
  [{ code: 'PLAY_SERVICES_NOT_AVAILABLE' }, 'fallback'],
  [{ code: 'NETWORK_ERROR' }, 'rethrow'],
  ['oh', 'rethrow'],
])('converts the result of the Google sign-in from %j to "%s"', (value, outcome) => {
  expect(nativeGoogleOutcome(value)).toBe(outcome);
});

test('returns a token after the Google sign-in', async () => {
  expect(await getGoogleIdToken('client')).toBeNull();

  const google = {
    configure: jest.fn(),
    hasPlayServices: jest.fn(),
    signOut: jest.fn(),
    signIn: jest.fn().mockResolvedValue({ type: 'success', data: { idToken: 'proof' } }),
  };
  fakeDevice.modules.set('google-account', google);
  expect(await getGoogleIdToken('')).toBeNull();
  expect(await getGoogleIdToken('client')).toBe('proof');

  google.signIn.mockRejectedValue({ code: 'DEVELOPER_ERROR' });
  expect(await getGoogleIdToken('client')).toBeNull();
  google.signIn.mockRejectedValue({ code: '12501' });
  await expect(getGoogleIdToken('client')).rejects.toThrow('Đăng nhập Google đã bị hủy hoặc không hoàn tất.');
  google.signIn.mockRejectedValue({ code: 'NETWORK_ERROR' });
  await expect(getGoogleIdToken('client')).rejects.toEqual({ code: 'NETWORK_ERROR' });
});

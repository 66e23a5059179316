import { device } from '@/testing/platform/device';
import { googleIdToken, nativeGoogleOutcome } from './googleSignIn';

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
])('%j means %s', (value, outcome) => {
  expect(nativeGoogleOutcome(value)).toBe(outcome);
});

test('the phone proves the account where it can; else the browser has to', async () => {
  expect(await googleIdToken('client')).toBeNull();

  const google = {
    configure: jest.fn(),
    hasPlayServices: jest.fn(),
    signOut: jest.fn(),
    signIn: jest.fn().mockResolvedValue({ type: 'success', data: { idToken: 'proof' } }),
  };
  device.modules.set('google-account', google);
  expect(await googleIdToken('')).toBeNull();
  expect(await googleIdToken('client')).toBe('proof');

  google.signIn.mockRejectedValue({ code: 'DEVELOPER_ERROR' });
  expect(await googleIdToken('client')).toBeNull();
  google.signIn.mockRejectedValue({ code: '12501' });
  await expect(googleIdToken('client')).rejects.toThrow('Đăng nhập Google đã bị hủy hoặc không hoàn tất.');
  google.signIn.mockRejectedValue({ code: 'NETWORK_ERROR' });
  await expect(googleIdToken('client')).rejects.toEqual({ code: 'NETWORK_ERROR' });
});

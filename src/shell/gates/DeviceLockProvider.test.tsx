import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { isAppCovered } from '@/src/platform/appCovered';
import type { AuthSession } from '@/src/session/useAuth';
import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { moveToForeground } from '@/testing/platform/device';
import { phoneLock } from '@/testing/platform/screenLock';
import { failSecrets, storedSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { DeviceLockProvider, useDeviceLock } from './DeviceLockProvider';
import { biometricOptions } from './useLockSession';

const item = `tandry_device_lock_${lanId.replaceAll('-', '_')}`;
const now = Date.parse('2026-03-02T05:00:00Z');

let lock: ReturnType<typeof useDeviceLock>;
function Content() {
  lock = useDeviceLock();
  return <Text>Ví của tôi</Text>;
}
const app = (session: AuthSession | null) => (
  <WithAuth session={session}>
    <DeviceLockProvider>
      <Content />
    </DeviceLockProvider>
  </WithAuth>
);
const open = (session: AuthSession | null = createSession(lanId)) => renderScreen(app(session));
const isOpen = () => screen.queryByText('Ví của tôi') !== null && !isAppCovered();
const pressUnlock = () => fireEvent.press(screen.getByRole('button', { name: 'Mở khóa TanDry' }));
const says = (text: string) => screen.getByText(text);

/** By the phone's clock, and by the one that counts while it is awake. */
async function stayAway(seconds: number, awake = seconds) {
  await act(async () => moveToForeground(false));
  jest.mocked(Date.now).mockReturnValue(Date.now() + seconds * 1000);
  jest.mocked(performance.now).mockReturnValue(performance.now() + awake * 1000);
  await act(async () => moveToForeground(true));
}

beforeEach(() => {
  storedSecrets.clear();
  failSecrets(null);
  jest.spyOn(Date, 'now').mockReturnValue(now);
  jest.spyOn(performance, 'now').mockReturnValue(0);
  Object.assign(phoneLock, { level: 'biometric', outcome: { success: true }, prompts: [] });
});

test('a lock that is on covers the app from the start until the phone knows the person', async () => {
  storedSecrets.set(item, 'enabled');
  await open();
  expect(isOpen()).toBe(false);
  expect(screen.getByText('Ví của tôi', { includeHiddenElements: true })).toBeTruthy();

  phoneLock.outcome = { success: false, reason: 'user_cancel' };
  await pressUnlock();
  says('Chưa xác thực được. Kiểm tra khóa thiết bị và thử lại.');
  phoneLock.outcome = new Error('There is no prompt.');
  await pressUnlock();
  says('Không mở được trình xác thực trên thiết bị này.');
  expect(isOpen()).toBe(false);

  phoneLock.outcome = { success: true };
  await pressUnlock();
  expect(isOpen()).toBe(true);
});

test.each([
  ['half a minute away', 30, 30],
  ['half a minute asleep', 30, 1],
  ['half a minute with the clock set back as far', 0, 30],
  ['a second with the clock set back by an hour', -3599, 1],
])('locks again after %s', async (_, seconds, awake) => {
  storedSecrets.set(item, 'enabled');
  await open();
  await pressUnlock();
  await stayAway(29);
  expect(isOpen()).toBe(true);
  await stayAway(seconds, awake);
  expect(isOpen()).toBe(false);
});

test('who cannot be asked about the lock stays outside', async () => {
  failSecrets((call) => (call === 'get' ? new Error('The store is locked.') : null));
  await open();
  says('Không đọc được cài đặt khóa. Hãy xác thực để tiếp tục.');
  expect(isOpen()).toBe(false);
  await act(() => expect(lock.refresh()).rejects.toThrow('The store is locked.'));
  await pressUnlock();
  expect(isOpen()).toBe(true);
});

test('the lock is turned on and off by the person alone', async () => {
  await open();
  phoneLock.level = 'none';
  expect(await act(() => lock.setEnabled(true))).toBe(false);
  expect(phoneLock.prompts).toEqual([]);

  phoneLock.level = 'secret';
  expect(await act(() => lock.setEnabled(true))).toBe(true);
  expect(storedSecrets.get(item)).toBe('enabled');
  expect([lock.enabled, isOpen()]).toEqual([true, true]);

  phoneLock.outcome = { success: false };
  expect(await act(() => lock.setEnabled(false))).toBe(false);
  phoneLock.outcome = { success: true };
  expect(await act(() => lock.setEnabled(false))).toBe(true);
  expect(storedSecrets.has(item)).toBe(false);

  await retireOfflineCacheOwner(lanId);
  expect(await act(() => lock.setEnabled(true))).toBe(false);
  expect(storedSecrets.has(item)).toBe(false);
});

test('each person has a lock of their own, and nobody has none', async () => {
  storedSecrets.set(item, 'enabled');
  const { rerender } = await open(createSession(minhId));
  expect(isOpen()).toBe(true);
  await rerender(app(createSession(lanId)));
  expect(isOpen()).toBe(false);
  await rerender(app(null));
  expect(isOpen()).toBe(true);
  expect(await lock.setEnabled(true)).toBe(false);
});

test('before Android 11 only a fingerprint or a face counts', () => {
  const texts = { title: 'Unlock', description: 'Yourself', cancelLabel: 'Cancel' };
  expect(biometricOptions(29, texts)).toEqual({ ...texts, biometricOnly: true });
  expect(biometricOptions(30, texts)).toEqual({ ...texts, biometricOnly: false });
});

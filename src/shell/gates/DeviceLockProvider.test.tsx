/*
 * Tests the app lock through its provider, with a fake secret store, a fake screen lock and a
 * foreground state that the tests control. `Date.now` and `performance.now` are both mocked, so
 * that a test can move the two clocks by different amounts. `Content` shows a text that stands for
 * the app and hands the lock's context value to the tests.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { isAppCovered } from '@/src/platform/appCovered';
import type { AuthSession } from '@/src/session/useAuth';
import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { setForeground } from '@/testing/platform/device';
import { fakeScreenLock } from '@/testing/platform/screenLock';
import { failSecrets, storedSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { DeviceLockProvider, useDeviceLock } from './DeviceLockProvider';
import { biometricOptions } from './useLockSession';

const storageKey = `tandry_device_lock_${lanId.replaceAll('-', '_')}`;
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
/**
 * The query skips hidden elements, so it finds nothing while the content is hidden. The second
 * check makes sure that the cover has been removed too.
 */
const isOpen = () => screen.queryByText('Ví của tôi') !== null && !isAppCovered();
const pressUnlock = () => fireEvent.press(screen.getByRole('button', { name: 'Mở khóa TanDry' }));
const expectText = (text: string) => screen.getByText(text);

/** Leaves the app for some time. The phone is awake for `awakeSeconds` of that time. */
async function leaveAppFor(seconds: number, awakeSeconds = seconds) {
  await act(async () => setForeground(false));
  // The clocks move while the app is in the background, so the elapsed time is noticed on the
  // return. Each call adds to the current values, which lets a test leave the app several times in
  // a row.
  jest.mocked(Date.now).mockReturnValue(Date.now() + seconds * 1000);
  jest.mocked(performance.now).mockReturnValue(performance.now() + awakeSeconds * 1000);
  await act(async () => setForeground(true));
}

beforeEach(() => {
  storedSecrets.clear();
  failSecrets(null);
  jest.spyOn(Date, 'now').mockReturnValue(now);
  jest.spyOn(performance, 'now').mockReturnValue(0);
  // The tests share this one object, so its fields are reset in place. Otherwise a failed outcome
  // or an old prompt would leak into the next test.
  Object.assign(fakeScreenLock, { level: 'biometric', outcome: { success: true }, prompts: [] });
});

test('hides the app until the user unlocks it', async () => {
  storedSecrets.set(storageKey, 'enabled');
  await open();
  expect(isOpen()).toBe(false);
  // The content is hidden but still mounted, so its state survives the lock.
  expect(screen.getByText('Ví của tôi', { includeHiddenElements: true })).toBeTruthy();

  fakeScreenLock.outcome = { success: false, reason: 'user_cancel' };
  await pressUnlock();
  expectText('Chưa xác thực được. Kiểm tra khóa thiết bị và thử lại.');
  // An error must lead to a different text than an authentication that the user canceled.
  fakeScreenLock.outcome = new Error('There is no prompt.');
  await pressUnlock();
  expectText('Không mở được trình xác thực trên thiết bị này.');
  expect(isOpen()).toBe(false);

  fakeScreenLock.outcome = { success: true };
  await pressUnlock();
  expect(isOpen()).toBe(true);
});

// The numbers are the seconds on the wall clock and the seconds the phone is awake. In the second
// row only the wall clock reaches 30, and in the third only the other clock does, so either one
// must be enough to lock the app. In the last row neither reaches 30, but a wall clock that runs
// backwards must lock it as well.
test.each([
  ['half a minute in the background', 30, 30],
  ['half a minute with the phone asleep', 30, 1],
  ['half a minute with a wrong clock', 0, 30],
  ['the clock is set back by an hour', -3599, 1],
])('locks the app again after %s', async (_, seconds, awakeSeconds) => {
  storedSecrets.set(storageKey, 'enabled');
  await open();
  await pressUnlock();
  // One second below the limit, so the app stays open. The next absence is measured from here, and
  // these 29 seconds must not count towards it.
  await leaveAppFor(29);
  expect(isOpen()).toBe(true);
  await leaveAppFor(seconds, awakeSeconds);
  expect(isOpen()).toBe(false);
});

test("locks the app if the setting for the app lock can't be read", async () => {
  failSecrets((call) => (call === 'get' ? new Error('The store is locked.') : null));
  await open();
  expectText('Không đọc được cài đặt khóa. Hãy xác thực để tiếp tục.');
  expect(isOpen()).toBe(false);
  // The caller of `refresh` gets the error itself, in addition to the text on the lock screen.
  await act(() => expect(lock.refresh()).rejects.toThrow('The store is locked.'));
  await pressUnlock();
  expect(isOpen()).toBe(true);
});

test('the user must authenticate to turn the app lock on or off', async () => {
  await open();
  fakeScreenLock.level = 'none';
  expect(await act(() => lock.setEnabled(true))).toBe(false);
  // Without a screen lock on the phone, the request is refused before any prompt appears.
  expect(fakeScreenLock.prompts).toEqual([]);

  fakeScreenLock.level = 'secret';
  expect(await act(() => lock.setEnabled(true))).toBe(true);
  expect(storedSecrets.get(storageKey)).toBe('enabled');
  // The user has just authenticated, so turning the lock on doesn't lock the app right away.
  expect([lock.enabled, isOpen()]).toEqual([true, true]);

  fakeScreenLock.outcome = { success: false };
  expect(await act(() => lock.setEnabled(false))).toBe(false);
  fakeScreenLock.outcome = { success: true };
  expect(await act(() => lock.setEnabled(false))).toBe(true);
  // "Off" is stored as a missing key, not as a second value.
  expect(storedSecrets.has(storageKey)).toBe(false);

  // Authentication would still succeed here, but for a retired owner the setting must not be
  // written again.
  await retireOfflineCacheOwner(lanId);
  expect(await act(() => lock.setEnabled(true))).toBe(false);
  expect(storedSecrets.has(storageKey)).toBe(false);
});

test('each user has a separate setting for the app lock', async () => {
  storedSecrets.set(storageKey, 'enabled');
  const { rerender } = await open(createSession(minhId));
  expect(isOpen()).toBe(true);
  // The owner is the React key of the lock session, so a new user gets a fresh session and nothing
  // is left of the previous user's unlocked state.
  await rerender(app(createSession(lanId)));
  expect(isOpen()).toBe(false);
  await rerender(app(null));
  expect(isOpen()).toBe(true);
  expect(await lock.setEnabled(true)).toBe(false);
});

test('on old Android versions, only a fingerprint or a face can unlock the app', () => {
  const texts = { title: 'Unlock', description: 'Yourself', cancelLabel: 'Cancel' };
  // Version 30 is the first for which the prompt isn't limited to biometrics. The texts are passed
  // on unchanged.
  expect(biometricOptions(29, texts)).toEqual({ ...texts, biometricOnly: true });
  expect(biometricOptions(30, texts)).toEqual({ ...texts, biometricOnly: false });
});

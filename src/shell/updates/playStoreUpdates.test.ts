/*
 * Runs the real updater with a fake Play Store client and in-memory secrets, and watches the
 * published snapshots. `open` sets the reply of the store and starts an updater, and
 * `notifyStatus` then plays the part of the store reporting progress. The tests follow an urgent
 * update that is resumed, an optional one from download to restart, and a store without
 * information.
 */
import { waitFor } from '@testing-library/react-native';
import { fakeUpdateModule } from '@/testing/fakeUpdates';
import { storedSecrets } from '@/testing/platform/secrets';
import { androidAppUpdates } from './androidAppUpdates';
import { createAppUpdater } from './appUpdater';
import type { StoreInstallStatus } from './playStoreUpdates';
import type { StoreUpdateInfo } from './updateRules';

const storageKey = 'tandry_update_immediate_v1';
const noUpdate = {
  available: false,
  downloaded: false,
  inProgress: false,
  immediateAllowed: false,
  flexibleAllowed: false,
  priority: 0,
};
/**
 * Replaced by the updater's own listener as soon as it subscribes, so a test must call `open`
 * before it sends a status.
 */
let notifyStatus = (_: StoreInstallStatus) => {};
const play = {
  check: jest.fn<Promise<StoreUpdateInfo | null>, []>(),
  start: jest.fn<Promise<boolean>, [string]>(),
  complete: jest.fn<Promise<void>, []>(),
  subscribe(listener: typeof notifyStatus) {
    notifyStatus = listener;
    return () => {};
  },
};

beforeEach(() => {
  // The time of the last check is stored here too, and would otherwise carry over into the next
  // test.
  storedSecrets.clear();
  // `createAppUpdater` reads this once when it is called, so the client must be in place before
  // `open`.
  androidAppUpdates.play = play;
  play.start.mockReset().mockResolvedValue(true);
  play.complete.mockReset().mockResolvedValue(undefined);
});
afterEach(() => {
  androidAppUpdates.play = null;
});

/** Starts an app that was installed from the Play Store. `info` is the reply of the Play Store. */
async function open(info: Partial<StoreUpdateInfo> | null) {
  // A null reply stays null; any other reply only overrides the fields that the test names.
  play.check.mockResolvedValue(info && { ...noUpdate, ...info });
  const updater = createAppUpdater({ ...fakeUpdateModule.installed, playStore: true });
  const stop = updater.start();
  const expectState = (state: object, required = false) =>
    waitFor(() => expect(updater.snapshot()).toEqual({ state, required }));
  return { ...updater, expectState, stop };
}

test('starts an urgent update immediately', async () => {
  const urgent = { available: true, immediateAllowed: true, priority: 4 };
  const app = await open(urgent);
  await app.expectState({ kind: 'required' }, true);
  expect(play.start).toHaveBeenCalledWith('immediate');
  expect(storedSecrets.get(storageKey)).toBe('1');
  app.stop();

  // The second start finds the mark from the first, which forces a check although the last one was
  // moments ago. The store now refuses to start, so the mark is removed but the update stays
  // required.
  play.start.mockResolvedValue(false);
  const again = await open({ ...urgent, inProgress: true });
  await waitFor(() => expect(play.start).toHaveBeenCalledTimes(2));
  await again.expectState({ kind: 'required' }, true);
  await waitFor(() => expect(storedSecrets.has(storageKey)).toBe(false));
  again.stop();
});

test('downloads an optional update in the background', async () => {
  const app = await open({ available: true, flexibleAllowed: true, priority: 3 });
  await app.expectState({ kind: 'downloading', progress: 0 });
  expect(play.start).toHaveBeenCalledWith('flexible');
  notifyStatus({ status: 'downloading', bytes: 1, total: 3 });
  // 1 of 3 bytes is 33.3 percent, which is shown as 33.
  await app.expectState({ kind: 'downloading', progress: 33 });
  notifyStatus({ status: 'downloaded', bytes: 3, total: 3 });
  await app.expectState({ kind: 'downloaded' });
  // The updater has only just started, so the update may be applied at once without a tap.
  expect(play.complete).toHaveBeenCalledTimes(1);
  notifyStatus({ status: 'canceled', bytes: 0, total: 0 });
  await app.expectState({ kind: 'none' });
  app.actions.restart();
  // `restart` doesn't look at the state, so it calls the store again even after the cancellation.
  expect(play.complete).toHaveBeenCalledTimes(2);
  app.stop();
});

test('does nothing if there is no update in the Play Store', async () => {
  const app = await open(null);
  await waitFor(() => expect(play.check).toHaveBeenCalled());
  await app.expectState({ kind: 'none' });
  expect(play.start).not.toHaveBeenCalled();
  app.stop();
});

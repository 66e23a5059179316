import { waitFor } from '@testing-library/react-native';
import { phoneUpdates } from '@/testing/fakeUpdates';
import { storedSecrets } from '@/testing/platform/secrets';
import { androidAppUpdates } from './androidAppUpdates';
import { createAppUpdater } from './appUpdater';
import type { StoreInstallStatus } from './playStoreUpdates';
import type { StoreUpdateInfo } from './updateRules';

const marker = 'tandry_update_immediate_v1';
const nothing = {
  available: false,
  downloaded: false,
  inProgress: false,
  immediateAllowed: false,
  flexibleAllowed: false,
  priority: 0,
};
let tell = (_: StoreInstallStatus) => {};
const play = {
  check: jest.fn<Promise<StoreUpdateInfo | null>, []>(),
  start: jest.fn<Promise<boolean>, [string]>(),
  complete: jest.fn<Promise<void>, []>(),
  subscribe(listener: typeof tell) {
    tell = listener;
    return () => {};
  },
};

beforeEach(() => {
  storedSecrets.clear();
  androidAppUpdates.play = play;
  play.start.mockReset().mockResolvedValue(true);
  play.complete.mockReset().mockResolvedValue(undefined);
});
afterEach(() => {
  androidAppUpdates.play = null;
});

/** The app as the store installed it, when the store says this. */
async function open(info: Partial<StoreUpdateInfo> | null) {
  play.check.mockResolvedValue(info && { ...nothing, ...info });
  const updater = createAppUpdater({ ...phoneUpdates.installed, playStore: true });
  const close = updater.start();
  const shows = (state: object, required = false) =>
    waitFor(() => expect(updater.snapshot()).toEqual({ state, required }));
  return { ...updater, shows, close };
}

test('an urgent update takes the screen, and takes it back after the app was ended', async () => {
  const urgent = { available: true, immediateAllowed: true, priority: 4 };
  const app = await open(urgent);
  await app.shows({ kind: 'required' }, true);
  expect(play.start).toHaveBeenCalledWith('immediate');
  expect(storedSecrets.get(marker)).toBe('1');
  app.close();

  play.start.mockResolvedValue(false);
  const again = await open({ ...urgent, inProgress: true });
  await waitFor(() => expect(play.start).toHaveBeenCalledTimes(2));
  await again.shows({ kind: 'required' }, true);
  await waitFor(() => expect(storedSecrets.has(marker)).toBe(false));
  again.close();
});

test('any other downloads behind the app, and is installed when that disturbs nobody', async () => {
  const app = await open({ available: true, flexibleAllowed: true, priority: 3 });
  await app.shows({ kind: 'downloading', progress: 0 });
  expect(play.start).toHaveBeenCalledWith('flexible');
  tell({ status: 'downloading', bytes: 1, total: 3 });
  await app.shows({ kind: 'downloading', progress: 33 });
  tell({ status: 'downloaded', bytes: 3, total: 3 });
  await app.shows({ kind: 'downloaded' });
  expect(play.complete).toHaveBeenCalledTimes(1);
  tell({ status: 'canceled', bytes: 0, total: 0 });
  await app.shows({ kind: 'none' });
  app.actions.restart();
  expect(play.complete).toHaveBeenCalledTimes(2);
  app.close();
});

test('without news from the store there is nothing to do', async () => {
  const app = await open(null);
  await waitFor(() => expect(play.check).toHaveBeenCalled());
  await app.shows({ kind: 'none' });
  expect(play.start).not.toHaveBeenCalled();
  app.close();
});

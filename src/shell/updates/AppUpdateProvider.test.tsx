import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { aManifest, fakeUpdateModule, fakeUpdateServer } from '@/testing/fakeUpdates';
import { setForeground } from '@/testing/platform/device';
import { renderScreen } from '@/testing/renderScreen';
import { wipePhone } from '@/testing/testPhone';
import { AppUpdateBanner } from './AppUpdateBanner';
import { AppUpdateGate } from './AppUpdateGate';
import { AppUpdateProvider } from './AppUpdateProvider';
import { InstalledVersion } from './InstalledVersion';

const app = (
  <AppUpdateProvider>
    <AppUpdateBanner />
    <InstalledVersion />
    <AppUpdateGate />
  </AppUpdateProvider>
);
const start = Date.parse('2026-03-02T05:00:00Z');
const originalPackage = fakeUpdateServer.package;
const wifi = fakeUpdateModule.conditions;
const mobileData = { ...wifi, unmetered: false };
const countChecks = () => fakeUpdateServer.requestedPaths.filter((path) => path === '/release.json').length;
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const advanceClock = (seconds: number) => jest.mocked(Date.now).mockReturnValue(Date.now() + seconds * 1000);

async function leaveAppFor(seconds: number) {
  await act(async () => setForeground(false));
  advanceClock(seconds);
  await act(async () => setForeground(true));
}

beforeEach(() => {
  wipePhone();
  jest.spyOn(Date, 'now').mockReturnValue(start);
  jest.spyOn(globalThis, 'fetch').mockImplementation(fakeUpdateServer.fetch);
  Object.assign(fakeUpdateServer, {
    manifest: aManifest(),
    package: originalPackage,
    minSupported: null,
    requestedPaths: [],
  });
  Object.assign(fakeUpdateModule, {
    mayInstall: true,
    conditions: wifi,
    session: 'started',
    installedBy: [],
    settingsOpened: 0,
  });
  process.env.EXPO_PUBLIC_API_URL = 'https://api.test';
  process.env.EXPO_PUBLIC_SUPABASE_URL = 'https://backend.test';
  process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY = 'key';
});

test('installs an update right after the app starts', async () => {
  await renderScreen(app);
  await screen.findByText('Đã tải bản mới');
  expect(fakeUpdateModule.installedBy).toEqual(['session']);
  screen.getByText('Phiên bản 1.4.0\nĐã tải bản mới, sẵn sàng cập nhật');
});

test('installs an update after the app was in the background for two minutes', async () => {
  fakeUpdateModule.conditions = mobileData;
  await renderScreen(app);
  await screen.findByText('Có bản mới');
  advanceClock(21);
  await press('Tải ngay');
  await screen.findByText('Đã tải bản mới');
  await leaveAppFor(119);
  expect(fakeUpdateModule.installedBy).toEqual([]);
  await leaveAppFor(120);
  await waitFor(() => expect(fakeUpdateModule.installedBy).toEqual(['session']));
});

test('checks for updates at most every six hours', async () => {
  fakeUpdateServer.manifest = new Error('offline');
  const { unmount } = await renderScreen(app);
  await waitFor(() => expect(countChecks()).toBe(1));
  screen.getByText('Phiên bản 1.4.0\nĐã là bản mới nhất');
  await unmount();
  fakeUpdateServer.manifest = aManifest();
  fakeUpdateModule.conditions = mobileData;
  await renderScreen(app);
  await leaveAppFor(21_599);
  expect(countChecks()).toBe(1);
  await leaveAppFor(1);
  await screen.findByText('Có bản mới');

  fakeUpdateServer.manifest = new Error('offline');
  await leaveAppFor(1);
  await screen.findByText('Chưa cập nhật được');
  fakeUpdateServer.manifest = aManifest();
  await press('Thử lại');
  await screen.findByText('Có bản mới');
  expect(countChecks()).toBe(4);
});

test("the user can't use an app version that is too old", async () => {
  fakeUpdateServer.minSupported = 41;
  fakeUpdateServer.package = new Error('offline');
  fakeUpdateModule.conditions = mobileData;
  fakeUpdateModule.mayInstall = false;
  await renderScreen(app);
  await screen.findByText('Chưa cập nhật được. Kiểm tra kết nối rồi thử lại.');
  expect(screen.queryByText('Chưa cập nhật được')).toBeNull();

  fakeUpdateServer.package = originalPackage;
  await press('Thử lại');
  await screen.findByText(/^Cho phép TanDry cài bản cập nhật/);
  await press('Mở Cài đặt');
  expect(fakeUpdateModule.settingsOpened).toBe(1);
  const checksBefore = countChecks();
  await leaveAppFor(5);
  screen.getByRole('button', { name: 'Mở Cài đặt' });
  expect(countChecks()).toBe(checksBefore);

  Object.assign(fakeUpdateModule, { mayInstall: true, session: 'pending' });
  await leaveAppFor(5);
  await fireEvent.press(await screen.findByRole('button', { name: 'Cài đặt bản cập nhật' }));
  await waitFor(() => expect(fakeUpdateModule.installedBy).toEqual(['session', 'session']));
  screen.getByText('Phiên bản 1.4.0\nCần cập nhật để tiếp tục', { includeHiddenElements: true });
});

test("doesn't install a downloaded update if there is a newer one", async () => {
  await renderScreen(app);
  await screen.findByText('Đã tải bản mới');
  fakeUpdateServer.manifest = aManifest({
    versionCode: 61,
    sha256: 'a'.repeat(64),
    minSupportedVersionCode: 61,
  });
  advanceClock(21_600);
  await leaveAppFor(0);
  await screen.findByText('Chưa cập nhật được. Kiểm tra kết nối rồi thử lại.');
  expect(fakeUpdateModule.installedBy).toEqual(['session']);
});

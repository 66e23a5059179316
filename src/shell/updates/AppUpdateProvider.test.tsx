import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { aManifest, phoneUpdates, updateSite } from '@/testing/fakeUpdates';
import { moveToForeground } from '@/testing/platform/device';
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
const sitesPackage = updateSite.package;
const wifi = phoneUpdates.conditions;
const mobileData = { ...wifi, unmetered: false };
const looks = () => updateSite.asked.filter((path) => path === '/release.json').length;
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const later = (seconds: number) => jest.mocked(Date.now).mockReturnValue(Date.now() + seconds * 1000);

async function stayAway(seconds: number) {
  await act(async () => moveToForeground(false));
  later(seconds);
  await act(async () => moveToForeground(true));
}

beforeEach(() => {
  wipePhone();
  jest.spyOn(Date, 'now').mockReturnValue(start);
  jest.spyOn(globalThis, 'fetch').mockImplementation(updateSite.fetch);
  Object.assign(updateSite, { manifest: aManifest(), package: sitesPackage, minSupported: null, asked: [] });
  Object.assign(phoneUpdates, {
    mayInstall: true,
    conditions: wifi,
    session: 'started',
    handedOver: [],
    settingsOpened: 0,
  });
  process.env.EXPO_PUBLIC_API_URL = 'https://api.test';
  process.env.EXPO_PUBLIC_SUPABASE_URL = 'https://backend.test';
  process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY = 'key';
});

test('an update that comes within moments of the start is installed at once', async () => {
  await renderScreen(app);
  await screen.findByText('Đã tải bản mới');
  expect(phoneUpdates.handedOver).toEqual(['session']);
  screen.getByText('Phiên bản 1.4.0\nĐã tải bản mới, sẵn sàng cập nhật');
});

test('one that comes later waits until the person has been away', async () => {
  phoneUpdates.conditions = mobileData;
  await renderScreen(app);
  await screen.findByText('Có bản mới');
  later(21);
  await press('Tải ngay');
  await screen.findByText('Đã tải bản mới');
  await stayAway(119);
  expect(phoneUpdates.handedOver).toEqual([]);
  await stayAway(120);
  await waitFor(() => expect(phoneUpdates.handedOver).toEqual(['session']));
});

test('nobody looks twice within six hours, unless something is on offer', async () => {
  updateSite.manifest = new Error('offline');
  const { unmount } = await renderScreen(app);
  await waitFor(() => expect(looks()).toBe(1));
  screen.getByText('Phiên bản 1.4.0\nĐã là bản mới nhất');
  await unmount();
  updateSite.manifest = aManifest();
  phoneUpdates.conditions = mobileData;
  await renderScreen(app);
  await stayAway(21_599);
  expect(looks()).toBe(1);
  await stayAway(1);
  await screen.findByText('Có bản mới');

  updateSite.manifest = new Error('offline');
  await stayAway(1);
  await screen.findByText('Chưa cập nhật được');
  updateSite.manifest = aManifest();
  await press('Thử lại');
  await screen.findByText('Có bản mới');
  expect(looks()).toBe(4);
});

test('a version that is no longer served closes the app until it is replaced', async () => {
  updateSite.minSupported = 41;
  updateSite.package = new Error('offline');
  phoneUpdates.conditions = mobileData;
  phoneUpdates.mayInstall = false;
  await renderScreen(app);
  await screen.findByText('Chưa cập nhật được. Kiểm tra kết nối rồi thử lại.');
  expect(screen.queryByText('Chưa cập nhật được')).toBeNull();

  updateSite.package = sitesPackage;
  await press('Thử lại');
  await screen.findByText(/^Cho phép TanDry cài bản cập nhật/);
  await press('Mở Cài đặt');
  expect(phoneUpdates.settingsOpened).toBe(1);
  const before = looks();
  await stayAway(5);
  screen.getByRole('button', { name: 'Mở Cài đặt' });
  expect(looks()).toBe(before);

  Object.assign(phoneUpdates, { mayInstall: true, session: 'pending' });
  await stayAway(5);
  await fireEvent.press(await screen.findByRole('button', { name: 'Cài đặt bản cập nhật' }));
  await waitFor(() => expect(phoneUpdates.handedOver).toEqual(['session', 'session']));
  screen.getByText('Phiên bản 1.4.0\nCần cập nhật để tiếp tục', { includeHiddenElements: true });
});

test('a newer release is never taken for the package that lies ready', async () => {
  await renderScreen(app);
  await screen.findByText('Đã tải bản mới');
  updateSite.manifest = aManifest({ versionCode: 61, sha256: 'a'.repeat(64), minSupportedVersionCode: 61 });
  later(21_600);
  await stayAway(0);
  await screen.findByText('Chưa cập nhật được. Kiểm tra kết nối rồi thử lại.');
  expect(phoneUpdates.handedOver).toEqual(['session']);
});

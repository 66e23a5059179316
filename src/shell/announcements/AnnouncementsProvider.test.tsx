import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { AuthSession } from '@/src/session/useAuth';
import { anAnnouncement } from '@/testing/announcements';
import { setForeground } from '@/testing/platform/device';
import { fakeNotifications } from '@/testing/platform/notifications';
import { storedSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { AnnouncementBanner } from './AnnouncementCard';
import { AnnouncementInbox } from './AnnouncementInbox';
import { AnnouncementsProvider } from './AnnouncementsProvider';
import { MaintenanceGate } from './MaintenanceGate';

const mockFeed = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { announcements: (...args: unknown[]) => mockFeed(...args) },
}));
const mockPush = jest.fn();
jest.mock('expo-router', () => ({ useRouter: () => ({ push: mockPush }) }));

const noMaintenance = { active: false, notice: '' };
const app = (session: AuthSession | null = null) => (
  <WithAuth session={session}>
    <AnnouncementsProvider>
      <MaintenanceGate>
        <Text>Ví của tôi</Text>
        <AnnouncementBanner />
        <AnnouncementInbox />
      </MaintenanceGate>
    </AnnouncementsProvider>
  </WithAuth>
);
const returnToApp = () => act(async () => setForeground(true));
const isOpen = () => screen.queryByText('Ví của tôi') !== null;

beforeEach(() => {
  storedSecrets.clear();
  mockFeed.mockReset().mockResolvedValue({ items: [], maintenance: noMaintenance });
  fakeNotifications.shown.clear();
  fakeNotifications.permission = true;
});

test('reloads the announcements after the user signs in', async () => {
  let sendFirstReply = (_: object) => {};
  mockFeed.mockReturnValueOnce(new Promise((resolve) => (sendFirstReply = resolve)));
  const { rerender } = await renderScreen(app());
  await rerender(app(createSession(lanId)));
  const query = { channel: 'apk', locale: 'vi', versionCode: undefined };
  expect(mockFeed.mock.calls).toEqual([
    [query, undefined],
    [query, `token of ${lanId}`],
  ]);
  await act(async () => sendFirstReply({ items: [anAnnouncement()], maintenance: noMaintenance }));
  expect(screen.queryByText('Có gì mới')).toBeNull();
});

test('hides an announcement after the user closes it', async () => {
  const items = [anAnnouncement({ severity: 'warning', cta_route: '/bills' })];
  mockFeed.mockResolvedValue({ items, maintenance: noMaintenance });
  const { unmount } = await renderScreen(app());
  screen.getByText('THÔNG BÁO TỪ TANDRY');
  await fireEvent.press(screen.getAllByRole('button', { name: 'Xem chi tiết' })[0]!);
  expect(mockPush).toHaveBeenCalledWith('/bills');
  await fireEvent.press(screen.getAllByRole('button', { name: 'Ẩn thông báo Có gì mới' })[0]!);
  expect(screen.queryByText('Có gì mới')).toBeNull();

  await unmount();
  await renderScreen(app());
  expect(screen.queryByText('Có gì mới')).toBeNull();
});

test("the user can't use the app during maintenance", async () => {
  mockFeed.mockResolvedValue({ items: [], maintenance: { active: true, notice: 'Sắp xong.' } });
  await renderScreen(app());
  screen.getByText('TanDry đang bảo trì');
  screen.getByText('Sắp xong.');
  expect(isOpen()).toBe(false);
  mockFeed.mockRejectedValueOnce(new Error('offline'));
  await returnToApp();
  expect(isOpen()).toBe(false);
  mockFeed.mockResolvedValue({ items: [], maintenance: noMaintenance });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  expect(isOpen()).toBe(true);
});

const now = Date.parse('2026-03-02T05:00:00Z');
const hour = 3_600_000;
const at = (hours: number) => new Date(now + hours * hour).toISOString();
const maintenanceFeed = (from: number, to: number) => ({
  items: [anAnnouncement({ blocking: true, starts_at: at(from), ends_at: at(to) })],
  maintenance: noMaintenance,
});

test.each([
  ['has ended', maintenanceFeed(-1, 1), 0.5, 1],
  ['has no end time', { items: [], maintenance: { active: true, notice: '' } }, 0.5, 1],
  ['was planned for later', maintenanceFeed(1, 3), 0, 2],
])('the user can use the app offline if maintenance %s', async (_, feed, closedUntil, openAt) => {
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now);
  mockFeed.mockReset().mockResolvedValueOnce(feed).mockRejectedValue(new Error('offline'));
  await renderScreen(app());
  clock.mockReturnValue(now + closedUntil * hour);
  await returnToApp();
  expect(isOpen()).toBe(closedUntil === 0);
  clock.mockReturnValue(now + openAt * hour);
  await returnToApp();
  expect(isOpen()).toBe(true);
  clock.mockRestore();
});

test('shows only one notification for each important announcement', async () => {
  const criticalAnnouncement = { severity: 'critical', notify: true, body: 'a'.repeat(500) } as const;
  const items = [anAnnouncement(criticalAnnouncement), anAnnouncement({ id: 'quiet', notify: true })];
  mockFeed.mockResolvedValue({ items, maintenance: noMaintenance });
  fakeNotifications.permission = false;
  await renderScreen(app());
  expect(fakeNotifications.shown.size).toBe(0);

  fakeNotifications.permission = true;
  await returnToApp();
  expect([...fakeNotifications.shown.values()]).toEqual([
    {
      id: 'announcement-news:1',
      title: 'Có gì mới',
      body: 'a'.repeat(180),
      data: { announcementId: 'news' },
      channelId: 'tandry-announcements',
    },
  ]);
  fakeNotifications.shown.clear();
  await returnToApp();
  expect(fakeNotifications.shown.size).toBe(0);
});

test('remembers the last 60 announcements that the user has closed', async () => {
  const earlier = Array.from({ length: 60 }, (_, n) => `${n}:1`);
  storedSecrets.set('tandry.announcements.dismissed.v1', JSON.stringify(earlier));
  mockFeed.mockResolvedValue({ items: [anAnnouncement({ id: 'new' })], maintenance: noMaintenance });
  await renderScreen(app());
  await fireEvent.press(screen.getAllByRole('button', { name: /^Ẩn thông báo/ })[0]!);
  const storedKeys = JSON.parse(storedSecrets.get('tandry.announcements.dismissed.v1')!);
  expect(storedKeys).toEqual([...earlier.slice(1), 'new:1']);
});

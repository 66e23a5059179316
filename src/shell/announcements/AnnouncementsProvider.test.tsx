import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { AuthSession } from '@/src/session/useAuth';
import { anAnnouncement } from '@/testing/announcements';
import { moveToForeground } from '@/testing/platform/device';
import { notificationCentre } from '@/testing/platform/notifications';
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

const open = { active: false, notice: '' };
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
const comeBack = () => act(async () => moveToForeground(true));
const isOpen = () => screen.queryByText('Ví của tôi') !== null;

beforeEach(() => {
  storedSecrets.clear();
  mockFeed.mockReset().mockResolvedValue({ items: [], maintenance: open });
  notificationCentre.shown.clear();
  notificationCentre.permission = true;
});

test('news is asked for by everybody, again after signing in, and only the latest answer counts', async () => {
  let answerFirst = (_: object) => {};
  mockFeed.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)));
  const { rerender } = await renderScreen(app());
  await rerender(app(createSession(lanId)));
  const query = { channel: 'apk', locale: 'vi', versionCode: undefined };
  expect(mockFeed.mock.calls).toEqual([
    [query, undefined],
    [query, `token of ${lanId}`],
  ]);
  await act(async () => answerFirst({ items: [anAnnouncement()], maintenance: open }));
  expect(screen.queryByText('Có gì mới')).toBeNull();
});

test('a card leads on and can be hidden for good', async () => {
  const items = [anAnnouncement({ severity: 'warning', cta_route: '/bills' })];
  mockFeed.mockResolvedValue({ items, maintenance: open });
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

test('maintenance takes the place of the app until it is over; no answer changes nothing', async () => {
  mockFeed.mockResolvedValue({ items: [], maintenance: { active: true, notice: 'Sắp xong.' } });
  await renderScreen(app());
  screen.getByText('TanDry đang bảo trì');
  screen.getByText('Sắp xong.');
  expect(isOpen()).toBe(false);
  mockFeed.mockRejectedValueOnce(new Error('offline'));
  await comeBack();
  expect(isOpen()).toBe(false);
  mockFeed.mockResolvedValue({ items: [], maintenance: open });
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  expect(isOpen()).toBe(true);
});

const now = Date.parse('2026-03-02T05:00:00Z');
const hour = 3_600_000;
const at = (hours: number) => new Date(now + hours * hour).toISOString();
const work = (from: number, to: number) => ({
  items: [anAnnouncement({ blocking: true, starts_at: at(from), ends_at: at(to) })],
  maintenance: open,
});

test.each([
  ['for a while is over by then', work(-1, 1), 0.5, 1],
  [
    'without an end was told of too long ago',
    { items: [], maintenance: { active: true, notice: '' } },
    0.5,
    1,
  ],
  ['has not begun when the connection goes', work(1, 3), 0, 2],
])('nobody without a connection is kept out by work that %s', async (_, feed, closedUntil, openAt) => {
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now);
  mockFeed.mockReset().mockResolvedValueOnce(feed).mockRejectedValue(new Error('offline'));
  await renderScreen(app());
  clock.mockReturnValue(now + closedUntil * hour);
  await comeBack();
  expect(isOpen()).toBe(closedUntil === 0);
  clock.mockReturnValue(now + openAt * hour);
  await comeBack();
  expect(isOpen()).toBe(true);
  clock.mockRestore();
});

test('grave news is posted once, as soon as that is allowed', async () => {
  const grave = { severity: 'critical', notify: true, body: 'a'.repeat(500) } as const;
  const items = [anAnnouncement(grave), anAnnouncement({ id: 'quiet', notify: true })];
  mockFeed.mockResolvedValue({ items, maintenance: open });
  notificationCentre.permission = false;
  await renderScreen(app());
  expect(notificationCentre.shown.size).toBe(0);

  notificationCentre.permission = true;
  await comeBack();
  expect([...notificationCentre.shown.values()]).toEqual([
    {
      id: 'announcement-news:1',
      title: 'Có gì mới',
      body: 'a'.repeat(180),
      data: { announcementId: 'news' },
      channelId: 'tandry-announcements',
    },
  ]);
  notificationCentre.shown.clear();
  await comeBack();
  expect(notificationCentre.shown.size).toBe(0);
});

test('the sixty latest dismissals are remembered', async () => {
  const earlier = Array.from({ length: 60 }, (_, n) => `${n}:1`);
  storedSecrets.set('tandry.announcements.dismissed.v1', JSON.stringify(earlier));
  mockFeed.mockResolvedValue({ items: [anAnnouncement({ id: 'new' })], maintenance: open });
  await renderScreen(app());
  await fireEvent.press(screen.getAllByRole('button', { name: /^Ẩn thông báo/ })[0]!);
  const kept = JSON.parse(storedSecrets.get('tandry.announcements.dismissed.v1')!);
  expect(kept).toEqual([...earlier.slice(1), 'new:1']);
});

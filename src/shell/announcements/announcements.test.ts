import { anAnnouncement } from '@/testing/announcements';
import {
  type Announcement,
  announcementKey,
  announcementsToNotify,
  maintenanceGate,
  parseFeed,
  safeAnnouncementTarget,
  visibleAnnouncements,
} from './announcements';

const now = Date.parse('2026-03-02T05:00:00Z');
const at = (ms: number) => new Date(now + ms).toISOString();
const feedOf = (items: Partial<Announcement>[], maintenance = { active: false, notice: '' }) => ({
  items: items.map(anAnnouncement),
  maintenance,
});
const noKeys = new Set<string>();

test.each([
  [{ starts_at: at(0), ends_at: at(1) }, 'visible'],
  [{ starts_at: at(1) }, 'hidden'],
  [{ ends_at: at(0) }, 'hidden'],
  [{ ends_at: '' }, 'visible'],
  [{ starts_at: 'soon' }, 'hidden'],
  [{ ends_at: 'later' }, 'hidden'],
])('an announcement with the dates %j is %s', (dates, expected) => {
  const isActive = expected === 'visible';
  const feed = feedOf([{ ...dates, severity: 'critical', notify: true }]);
  expect(visibleAnnouncements(feed, noKeys, now)).toHaveLength(Number(isActive));
  expect(announcementsToNotify(feed, noKeys, now)).toHaveLength(Number(isActive));
  expect(maintenanceGate(feedOf([{ ...dates, blocking: true }]), now) !== null).toBe(isActive);
});

test('shows a closed announcement again if its text has changed', () => {
  const feed = feedOf([{ id: 'a' }, { id: 'b', dismissible: false }, { id: 'a', revision: 2 }]);
  const dismissed = new Set(feed.items.slice(0, 2).map(announcementKey));
  const shown = visibleAnnouncements(feed, dismissed, now);
  expect(shown.map(announcementKey)).toEqual(['b:1', 'a:2']);
});

test("the user can't use the app during maintenance", () => {
  const blockingItem = { id: 'work', blocking: true, title: 'Nâng cấp', body: 'Một giờ.', ends_at: at(1) };
  const maintenance = { active: true, notice: 'Sắp xong.' };
  expect(maintenanceGate(feedOf([{}, blockingItem], maintenance), now)).toEqual({
    title: 'Nâng cấp',
    body: 'Một giờ.',
    endsAt: at(1),
  });
  expect(visibleAnnouncements(feedOf([blockingItem]), noKeys, now)).toEqual([]);
  expect(maintenanceGate(feedOf([], maintenance), now)).toEqual({
    title: '',
    body: 'Sắp xong.',
    endsAt: null,
  });
  expect(maintenanceGate(null, now)).toBeNull();
});

const longestRoute = `/${'a'.repeat(80)}`;
test.each([
  [{ cta_route: '/bills' }, { kind: 'route', value: '/bills' }],
  [{ cta_route: longestRoute }, { kind: 'route', value: longestRoute }],
  [{ cta_route: `${longestRoute}a` }, null],
  [{ cta_route: '/Bills' }, null],
  [
    { cta_route: 'bills', cta_url: 'https://tandry.app' },
    { kind: 'url', value: 'https://tandry.app' },
  ],
  [{ cta_url: 'https://app.tandry.app/new?x=1' }, { kind: 'url', value: 'https://app.tandry.app/new?x=1' }],
  [{ cta_url: 'http://tandry.app' }, null],
  [{ cta_url: 'https://tandry.app:8080/' }, null],
  [{ cta_url: 'https://tandry.app.evil.test/' }, null],
  [{ cta_url: 'https://tandryxapp/' }, null],
  [{ cta_url: 'https://you@tandry.app/' }, null],
  [{ cta_url: 'https://tandry.app/a b' }, null],
  [{ cta_url: 'https://tandry.app\n' }, null],
])('the button of an announcement with %j opens %j', (cta, target) => {
  expect(safeAnnouncementTarget(anAnnouncement(cta))).toEqual(target);
});

test('ignores invalid announcements', () => {
  for (const reply of [null, 'Bad gateway', 7]) expect(parseFeed(reply)).toBeNull();
  const closed = parseFeed({ items: [{ id: 'half' }, null], maintenance: { active: true } });
  expect(closed).toEqual({ items: [], maintenance: { active: true, notice: '' } });
});

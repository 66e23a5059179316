import { anAnnouncement } from '@/testing/announcements';
import {
  type Announcement,
  announcementKey,
  announcementsToNotify,
  maintenanceGate,
  readFeed,
  safeAnnouncementTarget,
  visibleAnnouncements,
} from './announcements';

const now = Date.parse('2026-03-02T05:00:00Z');
const at = (ms: number) => new Date(now + ms).toISOString();
const feedOf = (items: Partial<Announcement>[], maintenance = { active: false, notice: '' }) => ({
  items: items.map(anAnnouncement),
  maintenance,
});
const nobody = new Set<string>();

test.each([
  [{ starts_at: at(0), ends_at: at(1) }, true],
  [{ starts_at: at(1) }, false],
  [{ ends_at: at(0) }, false],
  [{ ends_at: '' }, true],
  [{ starts_at: 'soon' }, false],
  [{ ends_at: 'later' }, false],
])('news with the window %j is current: %s', (window, current) => {
  const feed = feedOf([{ ...window, severity: 'critical', notify: true }]);
  expect(visibleAnnouncements(feed, nobody, now)).toHaveLength(Number(current));
  expect(announcementsToNotify(feed, nobody, now)).toHaveLength(Number(current));
  expect(maintenanceGate(feedOf([{ ...window, blocking: true }]), now) !== null).toBe(current);
});

test('only what may be dismissed can be, and a new revision is new', () => {
  const feed = feedOf([{ id: 'a' }, { id: 'b', dismissible: false }, { id: 'a', revision: 2 }]);
  const dismissed = new Set(feed.items.slice(0, 2).map(announcementKey));
  const shown = visibleAnnouncements(feed, dismissed, now);
  expect(shown.map(announcementKey)).toEqual(['b:1', 'a:2']);
});

test('work on TanDry closes the app, dismissed or not, and is never a card', () => {
  const work = { id: 'work', blocking: true, title: 'Nâng cấp', body: 'Một giờ.', ends_at: at(1) };
  const maintenance = { active: true, notice: 'Sắp xong.' };
  expect(maintenanceGate(feedOf([{}, work], maintenance), now)).toEqual({
    title: 'Nâng cấp',
    body: 'Một giờ.',
    endsAt: at(1),
  });
  expect(visibleAnnouncements(feedOf([work]), nobody, now)).toEqual([]);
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
])('a button with %j leads to %j', (cta, target) => {
  expect(safeAnnouncementTarget(anAnnouncement(cta))).toEqual(target);
});

test('a reply that says nothing is no news', () => {
  for (const reply of [null, 'Bad gateway', 7]) expect(readFeed(reply)).toBeNull();
  const closed = readFeed({ items: [{ id: 'half' }, null], maintenance: { active: true } });
  expect(closed).toEqual({ items: [], maintenance: { active: true, notice: '' } });
});

import { ensureChannel, hasNotificationPermission, showNotification } from '@/src/platform/notifications';
import { type AnnouncementFeed, announcementKey, announcementsToNotify } from './announcements';
import { readKeys, writeKeys } from './storedAnnouncementKeys';

const CHANNEL = 'tandry-announcements';
const NOTIFIED = 'tandry.announcements.notified.v1';
const LONGEST_BODY = 180;

/** Posts each grave announcement once, where notifications are allowed. */
export function createAnnouncementNotifier() {
  let reading: Promise<Set<string>> | null = null;
  return async (feed: AnnouncementFeed, now: number): Promise<void> => {
    reading ??= readKeys(NOTIFIED);
    const notified = await reading;
    const items = announcementsToNotify(feed, notified, now);
    // Without the permission they stay new: it may still be given while they last.
    if (items.length === 0 || !(await hasNotificationPermission().catch(() => false))) return;
    await ensureChannel({ id: CHANNEL, name: 'TanDry' }).catch(() => {});
    for (const item of items) {
      const key = announcementKey(item);
      await showNotification({
        id: `announcement-${key}`,
        title: item.title,
        body: item.body.slice(0, LONGEST_BODY),
        data: { announcementId: item.id },
        channelId: CHANNEL,
      }).catch(() => {});
      notified.add(key);
    }
    await writeKeys(NOTIFIED, notified);
  };
}

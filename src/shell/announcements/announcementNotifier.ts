import { ensureChannel, hasNotificationPermission, showNotification } from '@/src/platform/notifications';
import { type AnnouncementFeed, announcementKey, announcementsToNotify } from './announcements';
import { readAnnouncementKeys, writeAnnouncementKeys } from './storedAnnouncementKeys';

const NOTIFICATION_CHANNEL_ID = 'tandry-announcements';
const NOTIFIED_STORAGE_KEY = 'tandry.announcements.notified.v1';
const MAX_BODY_LENGTH = 180;

/** Returns a function that shows one notification for each important announcement. */
export function createAnnouncementNotifier() {
  let notifiedKeysPromise: Promise<Set<string>> | null = null;
  return async (feed: AnnouncementFeed, now: number): Promise<void> => {
    notifiedKeysPromise ??= readAnnouncementKeys(NOTIFIED_STORAGE_KEY);
    const notifiedKeys = await notifiedKeysPromise;
    const items = announcementsToNotify(feed, notifiedKeys, now);
    // Does nothing without permission. The announcement can then be shown after the user gives permission.
    if (items.length === 0 || !(await hasNotificationPermission().catch(() => false))) return;
    await ensureChannel({ id: NOTIFICATION_CHANNEL_ID, name: 'TanDry' }).catch(() => {});
    for (const announcement of items) {
      const key = announcementKey(announcement);
      await showNotification({
        id: `announcement-${key}`,
        title: announcement.title,
        body: announcement.body.slice(0, MAX_BODY_LENGTH),
        data: { announcementId: announcement.id },
        channelId: NOTIFICATION_CHANNEL_ID,
      }).catch(() => {});
      notifiedKeys.add(key);
    }
    await writeAnnouncementKeys(NOTIFIED_STORAGE_KEY, notifiedKeys);
  };
}

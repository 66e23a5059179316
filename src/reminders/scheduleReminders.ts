import type { Language } from '@/src/i18n/languages';
import { privateReminderCopy } from '@/src/i18n/reminderTexts';
import { createLock } from '@/src/platform/locks';
import { cancelNotification, scheduleNotification } from '@/src/platform/notifications';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { scheduleOwnedReminder } from './budgetNoticeDelivery';
import { budgetNotices } from './budgetNotices';
import type { ReminderItem } from './collectReminders';
import {
  cancelRemindersExcept,
  cancelUserReminders,
  getNotificationId,
  reminderChannelId,
  updateReminderChannel,
} from './reminderNotification';
import { loadRemindersEnabled } from './reminderSettings';

/** Android limits the number of scheduled alarms per app. */
const maxScheduledReminders = 50;

const runOneAtATime = createLock();

/** Schedules these reminders and cancels the user's old ones. */
export const scheduleUserReminders = (
  owner: string,
  items: ReminderItem[],
  isCurrent: () => boolean = () => true,
  language: Language = 'vi',
): Promise<void> =>
  runOneAtATime(() =>
    withLocalOwnerAccess(owner, () => replaceScheduledReminders(owner, items, isCurrent, language)),
  );

async function replaceScheduledReminders(
  owner: string,
  items: ReminderItem[],
  isCurrent: () => boolean,
  language: Language,
): Promise<void> {
  if (!isCurrent()) return;
  const areRemindersEnabled = await loadRemindersEnabled(owner);
  const notificationTimes = areRemindersEnabled
    ? getNotificationTimes(owner, items)
    : new Map<string, number>();
  // Notifications whose time has passed are not canceled, because Android may still show them.
  const dueReminders = items.filter(({ notifyAt }) => !notifyAt || notifyAt <= Date.now());
  const idsToKeep = areRemindersEnabled
    ? [...notificationTimes.keys(), ...dueReminders.map(({ id }) => getNotificationId(owner, id))]
    : [];
  // Cancels only outdated notifications, so that the others are never lost.
  await cancelRemindersExcept(owner, new Set(idsToKeep));
  if (!areRemindersEnabled || !isCurrent()) return;

  await updateReminderChannel(language);
  const { title, body } = privateReminderCopy('reminder', language);
  for (const [notification, time] of notificationTimes) {
    const isScheduled = await scheduleOwnedReminder(notification, isCurrent, {
      schedule: (id) =>
        scheduleNotification({ id, title, body, channelId: reminderChannelId }, new Date(time)),
      cancel: cancelNotification,
    });
    if (!isScheduled) return;
  }
  const reminderIds = items.map(({ id }) => id);
  await budgetNotices.deliver(owner, reminderIds, isCurrent, language);
}

/** Returns the ids and times of the next notifications, earliest first. */
function getNotificationTimes(owner: string, items: ReminderItem[]): Map<string, number> {
  const now = Date.now();
  const idsAndTimes = items.flatMap(({ id, notifyAt }) =>
    notifyAt && notifyAt > now ? [[getNotificationId(owner, id), notifyAt] as const] : [],
  );
  return new Map(idsAndTimes.sort(([, one], [, other]) => one - other).slice(0, maxScheduledReminders));
}

/** Cancels all reminders of the user, even those that are just being scheduled. */
export async function cancelAllReminders(owner: string): Promise<void> {
  const cancel = () => cancelUserReminders(owner, true);
  await Promise.all([cancel(), runOneAtATime(cancel)]);
}

import type { Language } from '@/src/i18n/languages';
import { privateReminderCopy } from '@/src/i18n/reminderTexts';
import {
  cancelNotification,
  dismissNotification,
  ensureChannel,
  listScheduledNotifications,
  listShownNotifications,
} from '@/src/platform/notifications';
import { isOwnerReminder } from '@/src/vault/ownerPreferences';

export const reminderChannelId = 'tandry-reminders';

/** Returns the id of a notification. It contains the user's id. */
export const getNotificationId = (owner: string, reminderId: string) => `tandry-${owner}-${reminderId}`;

/** Creates Android's notification channel for reminders, or translates its name into another language. */
export const updateReminderChannel = (language: Language): Promise<void> =>
  ensureChannel({
    id: reminderChannelId,
    name: privateReminderCopy('reminder', language).channel,
    isPrivateOnLockScreen: true,
  });

/** Cancels the user's scheduled notifications. If `dismiss` is true, also removes the visible ones. */
export async function cancelUserReminders(owner: string, dismiss = false): Promise<void> {
  await cancelRemindersExcept(owner, new Set());
  if (!dismiss) return;
  for (const { id } of await listShownNotifications()) {
    if (isOwnerReminder(id, owner)) await dismissNotification(id);
  }
}

/** Cancels the user's scheduled notifications, except for those in `idsToKeep`. */
export async function cancelRemindersExcept(owner: string, idsToKeep: Set<string>): Promise<void> {
  for (const { id } of await listScheduledNotifications()) {
    if (isOwnerReminder(id, owner) && !idsToKeep.has(id)) await cancelNotification(id);
  }
}

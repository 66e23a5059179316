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

export const reminderChannel = 'tandry-reminders';

/** What the phone calls an owner's reminder. `isOwnerReminder` knows it by its beginning. */
export const notificationId = (owner: string, reminderId: string) => `tandry-${owner}-${reminderId}`;

/** The phone's settings show the channel under its name in the app's language. */
export const updateReminderChannel = (language: Language): Promise<void> =>
  ensureChannel({
    id: reminderChannel,
    name: privateReminderCopy('reminder', language).channel,
    privateOnLockScreen: true,
  });

/** Cancels what would ring for the owner; `dismiss` takes away what has rung, too. */
export async function cancelUserReminders(owner: string, dismiss = false): Promise<void> {
  await cancelOtherReminders(owner, new Set());
  if (!dismiss) return;
  for (const { id } of await listShownNotifications()) {
    if (isOwnerReminder(id, owner)) await dismissNotification(id);
  }
}

/** Cancels what would ring for the owner, these aside. */
export async function cancelOtherReminders(owner: string, kept: Set<string>): Promise<void> {
  for (const { id } of await listScheduledNotifications()) {
    if (isOwnerReminder(id, owner) && !kept.has(id)) await cancelNotification(id);
  }
}

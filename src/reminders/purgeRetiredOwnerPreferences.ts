import {
  cancelNotification,
  dismissNotification,
  listScheduledNotifications,
  listShownNotifications,
} from '@/src/platform/notifications';
import { deleteSecret } from '@/src/platform/secrets';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';
import { purgeOwnerPreferences } from '@/src/vault/ownerPreferences';
import { budgetNotices } from './budgetNotices';

const getNotificationIds = (notifications: { id: string }[]) => notifications.map(({ id }) => id);

/** Deletes a user's notifications and preferences from this device. */
export const purgeRetiredOwnerPreferences = (owner: string): Promise<void> =>
  purgeOwnerPreferences(owner, {
    isRetired: isOfflineCacheOwnerRetired,
    scheduled: async () => getNotificationIds(await listScheduledNotifications()),
    presented: async () => getNotificationIds(await listShownNotifications()),
    cancel: cancelNotification,
    dismiss: dismissNotification,
    removeKey: deleteSecret,
    forgetBudget: budgetNotices.forgetOwner,
  });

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

const idsOf = (notifications: { id: string }[]) => notifications.map(({ id }) => id);

/** Silences whoever leaves for good, and forgets their small settings. */
export const purgeRetiredOwnerPreferences = (owner: string): Promise<void> =>
  purgeOwnerPreferences(owner, {
    isRetired: isOfflineCacheOwnerRetired,
    scheduled: async () => idsOf(await listScheduledNotifications()),
    presented: async () => idsOf(await listShownNotifications()),
    cancel: cancelNotification,
    dismiss: dismissNotification,
    removeKey: deleteSecret,
    forgetBudget: budgetNotices.forgetOwner,
  });

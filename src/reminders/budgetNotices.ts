import { privateReminderCopy } from '@/src/i18n/reminderTexts';
import { dismissNotification, showNotification } from '@/src/platform/notifications';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';
import { createBudgetNoticeDelivery } from './budgetNoticeDelivery';
import { getNotificationId, reminderChannelId } from './reminderNotification';

/** Notifies the user about budgets that are nearly spent. */
export const budgetNotices = createBudgetNoticeDelivery({
  async read(owner) {
    const storedNoticeIds = JSON.parse((await getSecret(ownerPreferenceKeys(owner).budgetDelivered)) ?? '[]');
    const isIdList = Array.isArray(storedNoticeIds) && storedNoticeIds.every((id) => typeof id === 'string');
    if (!isIdList) throw new Error('Invalid budget delivery ledger.');
    return storedNoticeIds;
  },

  save: (owner, ids) => setSecret(ownerPreferenceKeys(owner).budgetDelivered, JSON.stringify(ids)),

  async show(owner, reminderId, isCurrent, language) {
    const id = getNotificationId(owner, reminderId);
    const { title, body } = privateReminderCopy('budget', language);
    await showNotification({ id, title, body, channelId: reminderChannelId });
    if (!isCurrent()) await dismissNotification(id);
  },
});

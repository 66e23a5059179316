import type { Language } from '@/src/i18n/languages';
import { requestNotificationPermission } from '@/src/platform/notifications';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';
import { cancelUserReminders, updateReminderChannel } from './reminderNotification';

const maxStoredReadIds = 500;

/** Returns whether the user has turned on reminders. Call this only inside `withLocalOwnerAccess`. */
export const loadRemindersEnabled = async (owner: string): Promise<boolean> =>
  (await getSecret(ownerPreferenceKeys(owner).reminders)) === 'enabled';

export const remindersEnabled = (owner: string): Promise<boolean> =>
  withLocalOwnerAccess(owner, () => loadRemindersEnabled(owner));

/** Turns reminders on or off, but doesn't schedule them. Returns false if the user doesn't allow notifications. */
export async function setRemindersEnabled(
  owner: string,
  enabled: boolean,
  language: Language = 'vi',
): Promise<boolean> {
  const { reminders } = ownerPreferenceKeys(owner);
  if (enabled) {
    await updateReminderChannel(language);
    // The user's data must not be locked while the app waits for the user's answer.
    if (!(await requestNotificationPermission())) return false;
  }
  await withLocalOwnerAccess(owner, async () => {
    if (enabled) return setSecret(reminders, 'enabled');
    await deleteSecret(reminders);
    await cancelUserReminders(owner, true);
  });
  return true;
}

export const readReminderIds = (owner: string): Promise<string[]> =>
  withLocalOwnerAccess(owner, () => loadReadIds(owner));

export const markReminderRead = (owner: string, id: string): Promise<void> =>
  withLocalOwnerAccess(owner, async () => {
    const readIds = new Set(await loadReadIds(owner)).add(id);
    await setSecret(
      ownerPreferenceKeys(owner).reminderRead,
      JSON.stringify([...readIds].slice(-maxStoredReadIds)),
    );
  });

/** Returns the ids of the reminders that the user has read. */
async function loadReadIds(owner: string): Promise<string[]> {
  const storedText = await getSecret(ownerPreferenceKeys(owner).reminderRead);
  try {
    const storedReadIds: unknown = JSON.parse(storedText ?? '[]');
    return Array.isArray(storedReadIds) ? storedReadIds.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

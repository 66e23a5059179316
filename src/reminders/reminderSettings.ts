import type { Language } from '@/src/i18n/languages';
import { requestNotificationPermission } from '@/src/platform/notifications';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';
import { cancelUserReminders, updateReminderChannel } from './reminderNotification';

const mostRemembered = 500;

/** For whoever has the owner's turn already. */
export const areRemindersOn = async (owner: string): Promise<boolean> =>
  (await getSecret(ownerPreferenceKeys(owner).reminders)) === 'enabled';

export const remindersEnabled = (owner: string): Promise<boolean> =>
  withLocalOwnerAccess(owner, () => areRemindersOn(owner));

/** Gives false when the person refuses notifications. Whoever turns reminders on schedules them next. */
export async function setRemindersEnabled(
  owner: string,
  enabled: boolean,
  language: Language = 'vi',
): Promise<boolean> {
  const { reminders } = ownerPreferenceKeys(owner);
  if (enabled) {
    await updateReminderChannel(language);
    // Not in the owner's turn: all else that the app reads and writes would wait for the person's answer.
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
  withLocalOwnerAccess(owner, () => readMarks(owner));

export const markReminderRead = (owner: string, id: string): Promise<void> =>
  withLocalOwnerAccess(owner, async () => {
    const marks = new Set(await readMarks(owner)).add(id);
    await setSecret(
      ownerPreferenceKeys(owner).reminderRead,
      JSON.stringify([...marks].slice(-mostRemembered)),
    );
  });

/** Damaged marks cost no more than a dot beside what was read already. */
async function readMarks(owner: string): Promise<string[]> {
  const text = await getSecret(ownerPreferenceKeys(owner).reminderRead);
  try {
    const stored: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

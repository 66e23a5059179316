import { useState } from 'react';
import type { useSingleAction } from '@/src/design/useSingleAction';
import { getSaveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { defaultGuestName } from '@/src/ledger/guestFinance';
import type { Profile } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { useProfile } from '@/src/sync/ProfileProvider';

export type ProfileEdit = ReturnType<typeof useProfileEdit>;

interface ProfileEditOptions {
  actionRunner: ReturnType<typeof useSingleAction>;
  setStatus: (status: string | null) => void;
  onSaved: () => void;
}

/** The fields of the profile that the user can edit. */
interface ProfileFields {
  display_name: string;
  persona: string;
  goal: string;
  currency_code: string;
}

/** Holds the edited fields of the profile until they are saved. */
export function useProfileEdit(
  { displayName, persona, goal, currencyCode }: Profile,
  { actionRunner, setStatus, onSaved }: ProfileEditOptions,
) {
  const { localMode } = useAuth();
  const { updateProfile, updatePreferences } = useProfile();
  const savedFields: ProfileFields = {
    display_name: displayName === defaultGuestName ? '' : displayName,
    persona,
    goal,
    currency_code: currencyCode,
  };
  const [changes, setChanges] = useState<Partial<ProfileFields>>({});
  const editedFields = { ...savedFields, ...changes };

  const changeFields = (patch: Partial<ProfileFields>) =>
    setChanges((previous) => {
      const fieldEntries = Object.entries({ ...previous, ...patch }) as [keyof ProfileFields, string][];
      return Object.fromEntries(fieldEntries.filter(([field, value]) => value !== savedFields[field]));
    });

  const save = () =>
    actionRunner.run('save', async () => {
      const { display_name, ...preferences } = changes;
      const name = display_name?.trim();
      setStatus(name === '' ? 'Tên hiển thị không được để trống.' : null);
      if (name === '') return;
      if (Object.keys(changes).length === 0) return onSaved();
      try {
        if (name) await updateProfile({ display_name: name });
        if (Object.keys(preferences).length > 0) await updatePreferences(preferences);
        setStatus(localMode ? 'Đã lưu cài đặt trên thiết bị.' : 'Đã lưu và đồng bộ cài đặt.');
        // Keeps the edits that the user has made while the profile was being saved.
        setChanges((previous) => (previous === changes ? {} : previous));
        onSaved();
      } catch (error) {
        setStatus(getSaveErrorMessage(error, 'Không lưu được cài đặt. Hãy kiểm tra kết nối và thử lại.'));
      }
    });

  return { editedFields, changeFields, save };
}

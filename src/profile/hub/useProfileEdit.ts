import { useState } from 'react';
import type { useSingleAction } from '@/src/design/useSingleAction';
import { saveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { defaultGuestName } from '@/src/ledger/guestFinance';
import type { Profile } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { useProfile } from '@/src/sync/ProfileProvider';

export type ProfileEdit = ReturnType<typeof useProfileEdit>;

interface ProfileEditDesk {
  action: ReturnType<typeof useSingleAction>;
  setStatus: (status: string | null) => void;
  onSaved: () => void;
}

/** What a person can change here, under the names that the server has for it. */
interface Fields {
  display_name: string;
  persona: string;
  goal: string;
  currency_code: string;
}

/**
 * What is being changed about a person. It outlives the sheet: what was typed is still there the next time. All else
 * follows the profile and is not saved, as another phone may have changed it.
 */
export function useProfileEdit(
  { displayName, persona, goal, currencyCode }: Profile,
  { action, setStatus, onSaved }: ProfileEditDesk,
) {
  const { localMode } = useAuth();
  const { updateProfile, updatePreferences } = useProfile();
  const known: Fields = {
    display_name: displayName === defaultGuestName ? '' : displayName,
    persona,
    goal,
    currency_code: currencyCode,
  };
  const [changes, setChanges] = useState<Partial<Fields>>({});
  const fields = { ...known, ...changes };

  const change = (given: Partial<Fields>) =>
    setChanges((held) => {
      const all = Object.entries({ ...held, ...given }) as [keyof Fields, string][];
      return Object.fromEntries(all.filter(([field, value]) => value !== known[field]));
    });

  const save = () =>
    action.run('save', async () => {
      const { display_name, ...preferences } = changes;
      const name = display_name?.trim();
      setStatus(name === '' ? 'Tên hiển thị không được để trống.' : null);
      if (name === '') return;
      if (Object.keys(changes).length === 0) return onSaved();
      try {
        if (name) await updateProfile({ display_name: name });
        if (Object.keys(preferences).length > 0) await updatePreferences(preferences);
        setStatus(localMode ? 'Đã lưu cài đặt trên thiết bị.' : 'Đã lưu và đồng bộ cài đặt.');
        // What was typed meanwhile is yet to be saved.
        setChanges((held) => (held === changes ? {} : held));
        onSaved();
      } catch (error) {
        setStatus(saveErrorMessage(error, 'Không lưu được cài đặt. Hãy kiểm tra kết nối và thử lại.'));
      }
    });

  return { fields, change, save };
}

import { useState } from 'react';
import type { useSingleAction } from '@/src/design/useSingleAction';
import type { Profile } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { useProfile } from '@/src/sync/ProfileProvider';

export type ProfileEdit = ReturnType<typeof useProfileEdit>;

interface ProfileEditDesk {
  hideBalance: boolean;
  action: ReturnType<typeof useSingleAction>;
  setStatus: (status: string | null) => void;
  onSaved: () => void;
}

/** What is being changed about a person. It outlives the sheet: what was typed is still there the next time. */
export function useProfileEdit(
  { displayName, persona, goal, currencyCode, locale, timezone }: Profile,
  { hideBalance, action, setStatus, onSaved }: ProfileEditDesk,
) {
  const { localMode } = useAuth();
  const { updateProfile, updatePreferences } = useProfile();
  const [fields, setFields] = useState({ name: displayName, persona, goal, currency: currencyCode });
  const change = (given: Partial<typeof fields>) => setFields((held) => ({ ...held, ...given }));

  const save = () =>
    action.run('save', async () => {
      const name = fields.name.trim();
      setStatus(name ? null : 'Tên hiển thị không được để trống.');
      if (!name) return;
      try {
        await updateProfile({ display_name: name, locale, timezone });
        await updatePreferences({
          persona: fields.persona,
          goal: fields.goal,
          currency_code: fields.currency,
          hide_balance: hideBalance,
        });
        setStatus(localMode ? 'Đã lưu cài đặt trên thiết bị.' : 'Đã lưu và đồng bộ cài đặt.');
        onSaved();
      } catch {
        setStatus('Không lưu được cài đặt. Hãy kiểm tra kết nối và thử lại.');
      }
    });

  return { fields, change, save };
}

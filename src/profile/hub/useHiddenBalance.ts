import { useState } from 'react';
import { useProfile } from '@/src/sync/ProfileProvider';

export type HiddenBalance = ReturnType<typeof useHiddenBalance>;

/** The setting that hides all balances. */
export function useHiddenBalance(isHiddenInProfile: boolean, setStatus: (status: string | null) => void) {
  const { updatePreferences } = useProfile();
  const [pendingChoice, setPendingChoice] = useState<boolean | null>(null);

  const changeVisibility = async (hide: boolean) => {
    if (pendingChoice !== null) return;
    setPendingChoice(hide);
    setStatus(null);
    try {
      await updatePreferences({ hide_balance: hide });
    } catch {
      setStatus('Chưa lưu được tùy chọn ẩn số dư. Hãy thử lại.');
    }
    setPendingChoice(null);
  };

  return {
    isHidden: pendingChoice ?? isHiddenInProfile,
    isSaving: pendingChoice !== null,
    changeVisibility,
  };
}

import { useState } from 'react';
import { useProfile } from '@/src/sync/ProfileProvider';

export type HiddenBalance = ReturnType<typeof useHiddenBalance>;

/** Whether balances are hidden: the wish while it is being saved, and otherwise what the profile says. */
export function useHiddenBalance(stored: boolean, setStatus: (status: string | null) => void) {
  const { updatePreferences } = useProfile();
  const [pending, setPending] = useState<boolean | null>(null);

  const changeVisibility = async (hide: boolean) => {
    if (pending !== null) return;
    setPending(hide);
    setStatus(null);
    try {
      await updatePreferences({ hide_balance: hide });
    } catch {
      setStatus('Chưa lưu được tùy chọn ẩn số dư. Hãy thử lại.');
    }
    setPending(null);
  };

  return { hidden: pending ?? stored, saving: pending !== null, changeVisibility };
}

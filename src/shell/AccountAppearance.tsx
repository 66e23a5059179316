import { useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useProfile } from '@/src/sync/ProfileProvider';

/** Lets a person's look follow their account onto a device that has no settings of its own. */
export function AccountAppearance() {
  const { profile } = useProfile();
  const { setAccountDefaults } = useAppTheme();
  const { id, themeMode, languageMode, colorSchemeId } = profile ?? {};
  // Without an account, and in one that was just made, nobody has chosen the profile's language: the phone's own counts.
  const chosen = id !== guestOwnerId && profile?.onboardingCompleted;
  const locale = chosen ? profile.locale : undefined;

  useEffect(() => {
    setAccountDefaults(id ? { locale, themeMode, languageMode, colorSchemeId } : {});
    return () => setAccountDefaults({});
  }, [id, locale, themeMode, languageMode, colorSchemeId, setAccountDefaults]);
  return null;
}

import { useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useProfile } from '@/src/sync/ProfileProvider';

/** Applies the theme and language of the user's account, if this device has no settings of its own. */
export function AccountAppearance() {
  const { profile } = useProfile();
  const { setAccountDefaults } = useAppTheme();
  const { id, themeMode, languageMode, colorSchemeId } = profile ?? {};
  // Ignores the language of new accounts and device-only profiles, because the user hasn't chosen it.
  const hasChosenLanguage = id !== guestOwnerId && profile?.onboardingCompleted;
  const locale = hasChosenLanguage ? profile.locale : undefined;

  useEffect(() => {
    setAccountDefaults(id ? { locale, themeMode, languageMode, colorSchemeId } : {});
    return () => setAccountDefaults({});
  }, [id, locale, themeMode, languageMode, colorSchemeId, setAccountDefaults]);
  return null;
}

import { useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { useProfile } from '@/src/sync/ProfileProvider';

/** Uses the theme and language from the user's account, unless the user has changed them on this device. */
export function AccountAppearance() {
  const { profile } = useProfile();
  const { setAccountDefaults } = useAppTheme();
  const { id, themeMode, languageMode, colorSchemeId } = profile ?? {};
  // New accounts and device-only profiles have a default language, which the user hasn't chosen.
  const hasChosenLanguage = id !== guestOwnerId && profile?.onboardingCompleted;
  const locale = hasChosenLanguage ? profile.locale : undefined;

  useEffect(() => {
    setAccountDefaults(id ? { locale, themeMode, languageMode, colorSchemeId } : {});
    return () => setAccountDefaults({});
  }, [id, locale, themeMode, languageMode, colorSchemeId, setAccountDefaults]);
  return null;
}

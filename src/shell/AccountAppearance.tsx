import { useEffect } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { useProfile } from '@/src/sync/ProfileProvider';

/** Lets a person's look follow their account onto a device that has no settings of its own. */
export function AccountAppearance() {
  const { profile } = useProfile();
  const { setAccountDefaults } = useAppTheme();
  const { id, locale, themeMode, languageMode, colorSchemeId } = profile ?? {};

  useEffect(() => {
    setAccountDefaults(id ? { locale, themeMode, languageMode, colorSchemeId } : {});
    return () => setAccountDefaults({});
  }, [id, locale, themeMode, languageMode, colorSchemeId, setAccountDefaults]);
  return null;
}

import { useAppTheme } from '@/src/design/appearance';
import { type ProfileHubCopy, profileHubCopy } from '@/src/i18n/profileTexts';

/** Returns the short texts of the profile screen in the app's language. */
export const useProfileTexts = (): ProfileHubCopy => profileHubCopy(useAppTheme().language);

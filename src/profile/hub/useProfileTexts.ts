import { useAppTheme } from '@/src/design/appearance';
import { type ProfileHubCopy, profileHubCopy } from '@/src/i18n/profileTexts';

/** The short labels of the profile; its sentences are in the namespace "profile". */
export const useHubCopy = (): ProfileHubCopy => profileHubCopy(useAppTheme().language);

import { useAppTheme } from '@/src/design/appearance';
import { type ManagementCopy, managementCopy } from '@/src/i18n/managementTexts';
import { useTranslation } from '@/src/i18n/translator';

/** Returns short texts in the user's language. */
export const useMgmtCopy = (): ManagementCopy => managementCopy(useAppTheme().language);

/** Translates longer texts. The keys are the Vietnamese texts. */
export const useManagementCopy = () => useTranslation('management').t;

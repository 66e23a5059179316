import { useAppTheme } from '@/src/design/appearance';
import { type ManagementCopy, managementCopy } from '@/src/i18n/managementTexts';
import { useTranslation } from '@/src/i18n/translator';

/** The short labels of the management screens. */
export const useMgmtCopy = (): ManagementCopy => managementCopy(useAppTheme().language);

/** Translates the longer texts of the management screens. The keys are the Vietnamese texts. */
export const useManagementCopy = () => useTranslation('management').t;

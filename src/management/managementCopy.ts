import { useAppTheme } from '@/src/design/appearance';
import { type ManagementCopy, managementCopy } from '@/src/i18n/managementTexts';
import { useTranslation } from '@/src/i18n/translator';

/** The short labels of the management screens. */
export const useMgmtCopy = (): ManagementCopy => managementCopy(useAppTheme().language);

/** Their sentences. A screen keeps an error in Vietnamese and finds its words when it draws it. */
export const useManagementCopy = () => useTranslation('management').t;

import { useAppTheme } from '@/src/design/appearance';
import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import { defaultGuestName } from '@/src/ledger/guestFinance';
import { useProfile } from '@/src/sync/ProfileProvider';

/** Returns the greeting and the other texts at the top of the home page. */
export function useGreeting(now: Date, timeZone?: string, displayName?: string) {
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const { profile } = useProfile();
  const name = (displayName ?? profile?.displayName)?.trim().split(/\s+/).at(-1);
  return {
    title: name && name !== defaultGuestName ? t('homeToday', { name }) : t('homeTodayYours'),
    dateText: formatDateInWords(now, language, timeZone, 'headline'),
    bell: t('notifications'),
  };
}

import { useAppTheme } from '@/src/design/appearance';
import { formatCalendarDate, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { type CashflowSchedule, payingWallet } from './schedules';

/** Tells a schedule in one line. */
export function useScheduleWords() {
  const { language } = useAppTheme();
  const { t } = useTranslation('cashflow');
  const { accounts } = useAccounts();

  return (schedule: CashflowSchedule | undefined): string => {
    if (!schedule) return t('missingCopy');
    const { amount, currency, startDay, endDay, frequency, active, walletId } = schedule;
    const walletName = payingWallet(schedule, accounts)?.name;
    return [
      formatSmallestUnits(amount, language, currency),
      formatCalendarDate(startDay, language),
      t(frequency),
      ...(endDay ? [formatCalendarDate(endDay, language)] : []),
      t(active ? 'active' : 'inactive'),
      walletName ?? t(walletId ? 'walletUnavailable' : 'walletUnassigned'),
    ].join(' · ');
  };
}

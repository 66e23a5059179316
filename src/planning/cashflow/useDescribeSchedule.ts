import { useAppTheme } from '@/src/design/appearance';
import { formatAmountInSmallestUnits, formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { type CashflowSchedule, findActiveWallet } from './schedules';

/** Returns a function that describes a schedule in one line. */
export function useDescribeSchedule() {
  const { language } = useAppTheme();
  const { t } = useTranslation('cashflow');
  const { accounts } = useAccounts();

  return (schedule: CashflowSchedule | undefined): string => {
    if (!schedule) return t('missingCopy');
    const { amount, currency, startDay, endDay, frequency, active, walletId } = schedule;
    const walletName = findActiveWallet(schedule, accounts)?.name;
    return [
      formatAmountInSmallestUnits(amount, language, currency),
      formatCalendarDate(startDay, language),
      t(frequency),
      ...(endDay ? [formatCalendarDate(endDay, language)] : []),
      t(active ? 'active' : 'inactive'),
      walletName ?? t(walletId ? 'walletUnavailable' : 'walletUnassigned'),
    ].join(' · ');
  };
}

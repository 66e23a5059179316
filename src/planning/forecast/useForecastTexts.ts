import { useAppTheme } from '@/src/design/appearance';
import { formatMoney } from '@/src/i18n/format';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { type Translate, useTranslation } from '@/src/i18n/translator';
import { canPayBills, type ForecastShortfall, forecastStatus, type MonthForecast } from './monthForecast';
import type { MonthForecastState } from './useMonthForecast';

export interface ForecastTexts {
  t: Translate<'forecast'>;
  formatAmount(amount: number): string;
  /** Formats a day as "20/05" in Vietnamese and as "05/20" in English. */
  formatDay(day: string): string;
  /** Says whether the user has enough money until the end of the month. */
  describeStatus(forecast: MonthForecast): { label: string; tone: 'success' | 'warning' };
  /** Describes the range of the expected balance. Null if the range is a single amount. */
  describeRange(forecast: MonthForecast): string | null;
  /** Says which records are missing for a forecast. */
  describeMissingRecords(shortfall: ForecastShortfall, key: 'homeNeedMoreBody' | 'needMoreBody'): string;
}

/** Returns functions that create the texts of a forecast. */
export function useForecastTexts({
  currency,
  hidden,
  unpaidBillsTotal,
}: Pick<MonthForecastState, 'currency' | 'hidden' | 'unpaidBillsTotal'>): ForecastTexts {
  const { language } = useAppTheme();
  const { t } = useTranslation('forecast');

  const formatAmount = (amount: number) =>
    hidden ? '••••••' : formatMoney(amount, language, currency).replace(/^-/, '−');
  const formatDay = (date: string) =>
    language === 'vi' ? formatDayAndMonth(date) : date.slice(5).replace('-', '/');
  return {
    t,
    formatAmount,
    formatDay,
    describeStatus(forecast) {
      const status = forecastStatus(forecast);
      if (status.kind === 'ok') {
        return canPayBills(forecast, unpaidBillsTotal)
          ? { label: t('onTrack'), tone: 'success' }
          : { label: t('unpaidBills', { amount: formatAmount(unpaidBillsTotal) }), tone: 'warning' };
      }
      const key = status.kind === 'risk' ? 'riskDay' : 'negativeDay';
      return { label: t(key, { day: formatDay(status.day) }), tone: 'warning' };
    },
    describeRange({ monthsUsed, low, high }) {
      return monthsUsed > 1 && low !== high
        ? t('range', { low: formatAmount(low), high: formatAmount(high) })
        : null;
    },
    describeMissingRecords({ historyDays: recordedDays, neededDays }, key) {
      return recordedDays < neededDays
        ? t(key, { count: neededDays - recordedDays, have: recordedDays, need: neededDays })
        : t('needMonth');
    },
  };
}

import { useAppTheme } from '@/src/design/appearance';
import { formatMoney } from '@/src/i18n/format';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { type Translate, useTranslation } from '@/src/i18n/translator';
import { coversBills, type ForecastShortfall, forecastStatus, type MonthForecast } from './monthForecast';
import type { MonthForecastState } from './useMonthForecast';

export interface ForecastWords {
  t: Translate<'forecast'>;
  money(amount: number): string;
  /** "20/05"; in English the month comes first. */
  day(day: string): string;
  /** How the month will go, in one line. */
  status(forecast: MonthForecast): { label: string; tone: 'success' | 'warning' };
  /** From which balance to which the month may end; null where there is no span to tell. */
  range(forecast: MonthForecast): string | null;
  /** What a forecast still lacks; `key` is the text that counts the days. */
  lacking(shortfall: ForecastShortfall, key: 'homeNeedMoreBody' | 'needMoreBody'): string;
}

/** How the home card and the screen tell a forecast. */
export function useForecastWords({
  currency,
  hidden,
  unpaidBills,
}: Pick<MonthForecastState, 'currency' | 'hidden' | 'unpaidBills'>): ForecastWords {
  const { language } = useAppTheme();
  const { t } = useTranslation('forecast');

  const money = (amount: number) =>
    hidden ? '••••••' : formatMoney(amount, language, currency).replace(/^-/, '−');
  const day = (date: string) =>
    language === 'vi' ? formatDayAndMonth(date) : date.slice(5).replace('-', '/');
  return {
    t,
    money,
    day,
    status(forecast) {
      const status = forecastStatus(forecast);
      if (status.kind === 'ok') {
        return coversBills(forecast, unpaidBills)
          ? { label: t('onTrack'), tone: 'success' }
          : { label: t('unpaidBills', { amount: money(unpaidBills) }), tone: 'warning' };
      }
      const key = status.kind === 'risk' ? 'riskDay' : 'negativeDay';
      return { label: t(key, { day: day(status.day) }), tone: 'warning' };
    },
    range({ monthsUsed, low, high }) {
      return monthsUsed > 1 && low !== high ? t('range', { low: money(low), high: money(high) }) : null;
    },
    lacking({ historyDays: have, neededDays: need }, key) {
      return have < need ? t(key, { count: need - have, have, need }) : t('needMonth');
    },
  };
}

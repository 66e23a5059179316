import { formatDateInWords, formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import { managementCopy } from '@/src/i18n/managementTexts';
import type { Subscription } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { cycleLength } from './cycleLength';

/** When a recurring cost comes back: "Ngày 28 hằng tháng". Empty where a damaged record tells no date. */
export function rhythmText(
  { nextDueAt, cadence, cycleMonths }: Pick<Subscription, 'nextDueAt' | 'cadence' | 'cycleMonths'>,
  language: Language,
): string {
  const copy = managementCopy(language);
  const date = dayAt(nextDueAt);
  if (!date) return '';
  const inWords = (style: 'weekday' | 'day') =>
    formatDateInWords(Date.parse(nextDueAt), language, undefined, style);
  if (cycleLength(cadence, cycleMonths) === 'week') return copy.everyWeek(inWords('weekday'));
  // In English, "01/02" may be either day.
  if (cycleMonths === 12) return copy.everyYear(language === 'vi' ? formatDayAndMonth(date) : inWords('day'));
  const day = Number(date.slice(8));
  return cycleMonths > 1 ? copy.everyMonths(day, cycleMonths) : copy.everyMonth(day);
}

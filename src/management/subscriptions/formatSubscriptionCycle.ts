import { formatDateInWords, formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import type { Language } from '@/src/i18n/languages';
import { managementCopy } from '@/src/i18n/managementTexts';
import type { Subscription } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { getCycleLength } from './cycleLength';

/** Describes when a subscription is due, for example "Ngày 28 hằng tháng" (day 28 of every month). */
export function formatSubscriptionCycle(
  { nextDueAt, cadence, cycleMonths }: Pick<Subscription, 'nextDueAt' | 'cadence' | 'cycleMonths'>,
  language: Language,
): string {
  const managementTexts = managementCopy(language);
  const date = getDayAt(nextDueAt);
  if (!date) return '';
  const formatDueDate = (style: 'weekday' | 'day') =>
    formatDateInWords(Date.parse(nextDueAt), language, undefined, style);
  if (getCycleLength(cadence, cycleMonths) === 'week')
    return managementTexts.everyWeek(formatDueDate('weekday'));
  // In English, the month is written as a word, because "01/02" has two meanings.
  if (cycleMonths === 12)
    return managementTexts.everyYear(language === 'vi' ? formatDayAndMonth(date) : formatDueDate('day'));
  const dayOfMonth = Number(date.slice(8));
  return cycleMonths > 1
    ? managementTexts.everyMonths(dayOfMonth, cycleMonths)
    : managementTexts.everyMonth(dayOfMonth);
}

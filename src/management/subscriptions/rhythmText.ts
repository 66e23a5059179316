import { dateText, dayAndMonth } from '@/src/i18n/dateText';
import type { Language } from '@/src/i18n/languages';
import { managementCopy } from '@/src/i18n/managementTexts';
import type { Subscription } from '@/src/ledger/records';
import { dayAt } from '@/src/ledger/zoneDays';

/** When a recurring cost comes back: "Ngày 28 hằng tháng". Empty where a damaged record tells no date. */
export function rhythmText(
  { nextDueAt, cadence, cycleMonths }: Pick<Subscription, 'nextDueAt' | 'cadence' | 'cycleMonths'>,
  language: Language,
): string {
  const copy = managementCopy(language);
  const date = dayAt(nextDueAt);
  if (!date) return '';
  if (cadence === 'weekly') {
    return copy.everyWeek(dateText(Date.parse(nextDueAt), language, undefined, 'weekday'));
  }
  if (cycleMonths === 12) return copy.everyYear(dayAndMonth(date));
  const day = Number(date.slice(8));
  return cycleMonths > 1 ? copy.everyMonths(day, cycleMonths) : copy.everyMonth(day);
}

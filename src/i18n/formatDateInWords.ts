import { localeFor } from './format';
import type { Language } from './languages';

const styles = {
  /** "Thứ Hai, 5 tháng 1" */
  headline: { weekday: 'long', day: 'numeric', month: 'long' },
  weekday: { weekday: 'long' },
  /** "tháng 1 năm 2026" */
  month: { month: 'long', year: 'numeric' },
  numbers: { year: 'numeric', month: 'numeric', day: 'numeric' },
  /** "2 thg 1", "Jan 2" */
  day: { day: 'numeric', month: 'short' },
  /** "07:05" */
  time: { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Building a formatter costs far more than using one. */
function formatterOf(language: Language, timeZone: string | undefined, style: keyof typeof styles) {
  const name = `${language} ${timeZone} ${style}`;
  let formatter = formatters.get(name);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(localeFor(language), { ...styles[style], timeZone });
    formatters.set(name, formatter);
  }
  return formatter;
}

/** A moment in words, on calendar and clock of a time zone; without one, on the phone's own. */
export function formatDateInWords(
  time: number | Date,
  language: Language,
  timeZone: string | undefined,
  style: keyof typeof styles,
): string {
  return formatterOf(language, timeZone, style).format(time);
}

/** "Tháng 1 năm 2026" for a month "YYYY-MM", as it stands by itself. */
export function formatMonthInWords(month: string, language: Language): string {
  const text = formatDateInWords(Date.parse(month), language, 'UTC', 'month');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** "20/05" for a day "YYYY-MM-DD". Left to itself, Vietnamese writes "20-05". */
export const formatDayAndMonth = (day: string): string => day.slice(5).split('-').reverse().join('/');

import { localeFor } from './format';
import type { Language } from './languages';

const dateStyles = {
  /** For example "Thứ Hai, 5 tháng 1" or "Monday, January 5". */
  headline: { weekday: 'long', day: 'numeric', month: 'long' },
  weekday: { weekday: 'long' },
  /** For example "tháng 1 năm 2026" or "January 2026". */
  month: { month: 'long', year: 'numeric' },
  numbers: { year: 'numeric', month: 'numeric', day: 'numeric' },
  /** For example "2 thg 1" or "Jan 2". */
  day: { day: 'numeric', month: 'short' },
  /** For example "07:05". */
  time: { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Stores formatters for later use, because creating a formatter is slow. */
function getFormatter(language: Language, timeZone: string | undefined, style: keyof typeof dateStyles) {
  const cacheKey = `${language} ${timeZone} ${style}`;
  let formatter = formatters.get(cacheKey);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(localeFor(language), { ...dateStyles[style], timeZone });
    formatters.set(cacheKey, formatter);
  }
  return formatter;
}

/** Formats a date or time. If `timeZone` is undefined, the device's time zone is used. */
export function formatDateInWords(
  time: number | Date,
  language: Language,
  timeZone: string | undefined,
  style: keyof typeof dateStyles,
): string {
  return getFormatter(language, timeZone, style).format(time);
}

/** Formats a month: "2026-01" becomes "Tháng 1 năm 2026". */
export function formatMonthInWords(month: string, language: Language): string {
  const monthText = formatDateInWords(Date.parse(month), language, 'UTC', 'month');
  return monthText.charAt(0).toUpperCase() + monthText.slice(1);
}

/** Formats a date as day and month: "2026-05-20" becomes "20/05". */
export const formatDayAndMonth = (day: string): string => day.slice(5).split('-').reverse().join('/');

import { localeFor } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';

const styles = {
  /** "Thứ Hai, 5 tháng 1" */
  headline: { weekday: 'long', day: 'numeric', month: 'long' },
  weekday: { weekday: 'long' },
  numbers: { year: 'numeric', month: 'numeric', day: 'numeric' },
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

/** A date in words, on the calendar of a time zone; without one, on the phone's own. */
export function dateText(
  time: number | Date,
  language: Language,
  timeZone: string | undefined,
  style: keyof typeof styles,
): string {
  return formatterOf(language, timeZone, style).format(time);
}

/** The day "YYYY-MM-DD" that the calendar in that zone shows. */
export function dayAt(time: number | Date, timeZone: string): string {
  const parts = formatterOf('en', timeZone, 'numbers').formatToParts(time);
  const part = (type: string) => parts.find((candidate) => candidate.type === type)?.value ?? '';
  return `${part('year').padStart(4, '0')}-${part('month').padStart(2, '0')}-${part('day').padStart(2, '0')}`;
}

export const dayLength = 24 * 60 * 60 * 1000;

/** Calendar days: no clock change makes one longer. */
export const addDays = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00.000Z`) + days * dayLength).toISOString().slice(0, 10);

const homeZone = 'Asia/Ho_Chi_Minh';

/** The zone that a profile names. An older phone doesn't know each of them, and must not fail for that. */
export function knownTimeZone(timeZone: string | undefined): string {
  if (!timeZone) return homeZone;
  try {
    formatterOf('en', timeZone, 'numbers');
    return timeZone;
  } catch {
    return homeZone;
  }
}

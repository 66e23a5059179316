import { dayTime, isCurrency } from '@/src/ledger/recordChecks';
import { deviceTimeZone } from '@/src/ledger/timeZoneDays';
import { type Language, languageCodes } from './languages';

const locales = { vi: 'vi-VN', en: 'en-US' } as const;

/** The app's language for any language tag: "en-US", "EN_gb" and "en" are English, what we don't speak is Vietnamese. */
export function normalizeLanguage(tag?: string | null): Language {
  const candidate = tag?.toLowerCase().split(/[-_]/, 1)[0];
  return languageCodes.find((code) => code === candidate) ?? 'vi';
}

export function localeFor(language: Language): string {
  return locales[language];
}

/** Long lists format hundreds of amounts, and building a formatter costs far more than using one. */
function kept<Formatter>(build: (language: Language, variant: string) => Formatter) {
  const formatters = new Map<string, Formatter>();
  return (language: Language, variant = '') => {
    const name = `${language} ${variant}`;
    let formatter = formatters.get(name);
    if (!formatter) {
      formatter = build(language, variant);
      formatters.set(name, formatter);
    }
    return formatter;
  };
}

const moneyFormatter = kept(
  (language, currency) => new Intl.NumberFormat(localeFor(language), { style: 'currency', currency }),
);

const dayFormatter = kept(
  (language) =>
    new Intl.DateTimeFormat(localeFor(language), {
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      timeZone: 'UTC',
    }),
);

const instantFormatter = kept(
  (language, timeZone) =>
    new Intl.DateTimeFormat(localeFor(language), { dateStyle: 'medium', timeStyle: 'short', timeZone }),
);

export function formatMoney(amount: number, language: Language, currency: string): string {
  if (!Number.isFinite(amount) || !isCurrency(currency)) throw new Error('Invalid money value');
  // Subtractions may end in −0, which would read "-0 ₫"; adding 0 makes it plain.
  return moneyFormatter(language, currency).format(amount + 0);
}

/** An amount in the smallest unit of its currency: 12345 is $123.45, and ₫12,345. */
export function formatSmallestUnits(amount: number, language: Language, currency: string): string {
  const { maximumFractionDigits } = moneyFormatter(language, currency).resolvedOptions();
  return formatMoney(amount / 10 ** (maximumFractionDigits ?? 2), language, currency);
}

/** For little room: "1500k" rather than "1.500.000 ₫". */
export const formatShortAmount = (amount: number): string =>
  amount < 1000 ? String(amount) : `${Math.round(amount / 1000)}k`;

/** A calendar day "YYYY-MM-DD" as the reader writes it, the same day in every time zone. */
export function formatCalendarDate(day: string, language: Language): string {
  return dayFormatter(language).format(dayTime(day, 'Invalid calendar date'));
}

export function formatInstant(instant: string | number, language: Language, timeZone?: string): string {
  const date = new Date(instant);
  if (Number.isNaN(date.getTime())) throw new Error('Invalid instant');
  return instantFormatter(language, timeZone ?? deviceTimeZone()).format(date);
}

/** The day on the phone's own calendar, as "YYYY-MM-DD". */
export function localCalendarDay(date = new Date()): string {
  if (Number.isNaN(date.getTime())) throw new Error('Invalid calendar date');
  const year = String(date.getFullYear()).padStart(4, '0');
  const month = String(date.getMonth() + 1).padStart(2, '0');
  return `${year}-${month}-${String(date.getDate()).padStart(2, '0')}`;
}

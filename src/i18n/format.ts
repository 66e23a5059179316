import { isCurrency, parseDay } from '@/src/ledger/recordChecks';
import { getDeviceTimeZone } from '@/src/ledger/timeZoneDays';
import { type Language, languageCodes } from './languages';

const locales = { vi: 'vi-VN', en: 'en-US' } as const;

/** Returns the app's language for a language tag such as "en-US". The default is Vietnamese. */
export function normalizeLanguage(tag?: string | null): Language {
  const languageCode = tag?.toLowerCase().split(/[-_]/, 1)[0];
  return languageCodes.find((code) => code === languageCode) ?? 'vi';
}

export function localeFor(language: Language): string {
  return locales[language];
}

/** Stores formatters for later use, because creating a formatter is slow. */
function createFormatterCache<Formatter>(build: (language: Language, variant: string) => Formatter) {
  const formatters = new Map<string, Formatter>();
  return (language: Language, variant = '') => {
    const cacheKey = `${language} ${variant}`;
    let formatter = formatters.get(cacheKey);
    if (!formatter) {
      formatter = build(language, variant);
      formatters.set(cacheKey, formatter);
    }
    return formatter;
  };
}

const getMoneyFormatter = createFormatterCache(
  (language, currency) => new Intl.NumberFormat(localeFor(language), { style: 'currency', currency }),
);

const getDateFormatter = createFormatterCache(
  (language) =>
    new Intl.DateTimeFormat(localeFor(language), {
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      timeZone: 'UTC',
    }),
);

const getDateTimeFormatter = createFormatterCache(
  (language, timeZone) =>
    new Intl.DateTimeFormat(localeFor(language), { dateStyle: 'medium', timeStyle: 'short', timeZone }),
);

export function formatMoney(amount: number, language: Language, currency: string): string {
  if (!Number.isFinite(amount) || !isCurrency(currency)) throw new Error('Invalid money value');
  // Adding 0 turns -0 into 0, so that the text is "0 ₫" and not "-0 ₫".
  return getMoneyFormatter(language, currency).format(amount + 0);
}

/** Formats an amount in cents: 12345 becomes "$123.45". Other currencies work in the same way. */
export function formatAmountInSmallestUnits(amount: number, language: Language, currency: string): string {
  const { maximumFractionDigits } = getMoneyFormatter(language, currency).resolvedOptions();
  return formatMoney(amount / 10 ** (maximumFractionDigits ?? 2), language, currency);
}

/** Shortens a large amount: 1500000 becomes "1500k". */
export const formatShortAmount = (amount: number): string =>
  amount < 1000 ? String(amount) : `${Math.round(amount / 1000)}k`;

/** Formats a date for the user: "2024-03-05" becomes "05/03/2024". */
export function formatCalendarDate(day: string, language: Language): string {
  return getDateFormatter(language).format(parseDay(day, 'Invalid calendar date'));
}

export function formatInstant(instant: string | number, language: Language, timeZone?: string): string {
  const date = new Date(instant);
  if (Number.isNaN(date.getTime())) throw new Error('Invalid instant');
  return getDateTimeFormatter(language, timeZone ?? getDeviceTimeZone()).format(date);
}

/** Returns the date on the device as "YYYY-MM-DD". */
export function localCalendarDay(date = new Date()): string {
  if (Number.isNaN(date.getTime())) throw new Error('Invalid calendar date');
  const year = String(date.getFullYear()).padStart(4, '0');
  const month = String(date.getMonth() + 1).padStart(2, '0');
  return `${year}-${month}-${String(date.getDate()).padStart(2, '0')}`;
}

import { assertValid } from './documentChecks';

export const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{1,200}$/.test(value);

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(value);

export const isCurrency = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Z]{3}$/.test(value);

/** Whether the value is a valid idempotency key. Such a key prevents a request from being processed twice. */
export const isIdempotencyKey = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9._:-]{8,128}$/.test(value);

export const isRevision = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

/** Whether the value looks like "YYYY-MM-DD". Doesn't check whether the date exists. */
export const hasDayFormat = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);

/** Whether the value is a date that exists, in the format "YYYY-MM-DD". */
export const isDay = (value: unknown): value is string =>
  hasDayFormat(value) && !Number.isNaN(getDayStartMs(value));

/** Returns the start of the day in UTC, in milliseconds, or NaN if the date doesn't exist. */
function getDayStartMs(day: string): number {
  const dayStartMs = Date.parse(`${day}T00:00:00.000Z`);
  // Some JavaScript engines change February 30 to a day in March. This check detects it.
  return !Number.isNaN(dayStartMs) && new Date(dayStartMs).toISOString().startsWith(day)
    ? dayStartMs
    : Number.NaN;
}

/** Stores the results of `parseDay`, because many records have the same day. */
const dayStartMsCache = new Map<string, number>();

/** Converts a date "YYYY-MM-DD" to milliseconds. Throws an error if the date is invalid. */
export function parseDay(day: unknown, message: string, invalidDayMessage = message): number {
  const cachedDayStartMs = dayStartMsCache.get(day as string);
  if (cachedDayStartMs !== undefined) return cachedDayStartMs;
  assertValid(hasDayFormat(day), message);
  const dayStartMs = getDayStartMs(day);
  assertValid(!Number.isNaN(dayStartMs), invalidDayMessage);
  dayStartMsCache.set(day, dayStartMs);
  return dayStartMs;
}

const dateTimePattern = /^\d{4}-\d{2}-\d{2}T.*(?:Z|[+-]\d{2}:\d{2})$/;

/** Whether the value is a date and time with "Z" or an offset such as "+07:00". */
export const isInstant = (value: unknown): value is string =>
  typeof value === 'string' && dateTimePattern.test(value) && !Number.isNaN(Date.parse(value));

/** Converts a date and time to milliseconds. Throws if the text is invalid. */
export function parseInstant(instant: unknown, message: string, invalidDayMessage = message): number {
  assertValid(typeof instant === 'string' && dateTimePattern.test(instant), message);
  parseDay(instant.slice(0, 10), invalidDayMessage);
  const dayStartMs = Date.parse(instant);
  assertValid(!Number.isNaN(dayStartMs), message);
  return dayStartMs;
}

export const dayMs = 24 * 60 * 60 * 1000;

type DayFormatter = (instant: string | number | Date) => string;
const dayFormatters = new Map<string, DayFormatter>();

/** Not cached, because the user may travel to another time zone. */
export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Returns the day "YYYY-MM-DD" in a time zone, or an empty text if the instant is invalid. */
export const dayAt = (instant: string | number | Date, timeZone = deviceTimeZone()): string =>
  getDayFormatter(timeZone)(instant);

/** Returns the cached day formatter of a time zone. Throws a RangeError if the time zone is unknown. */
export function getDayFormatter(timeZone: string): DayFormatter {
  const dayFormatter = dayFormatters.get(timeZone) ?? createDayFormatter(timeZone);
  dayFormatters.set(timeZone, dayFormatter);
  return dayFormatter;
}

/**
 * Returns a function that formats days. It caches the offset to UTC, because `Intl.DateTimeFormat` is slow on phones.
 */
function createDayFormatter(timeZone: string): DayFormatter {
  const dateTimeFormat = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  });
  /** How far local time is ahead of UTC, in milliseconds. */
  const utcOffsetAt = (time: number): number => {
    const dateParts = Object.fromEntries(
      dateTimeFormat.formatToParts(time).map(({ type, value }) => [type, Number(value)]),
    );
    const { year = 0, month = 1, day, hour = 0, minute, second } = dateParts;
    return Date.UTC(year, month - 1, day, hour % 24, minute, second) - Math.floor(time / 1000) * 1000;
  };
  const utcOffsets = new Map<number, number>();
  const utcOffsetAtStartOf = (dayNumber: number): number => {
    const offset = utcOffsets.get(dayNumber) ?? utcOffsetAt(dayNumber * dayMs);
    utcOffsets.set(dayNumber, offset);
    return offset;
  };
  return (instant) => {
    const time = new Date(instant).getTime();
    if (Number.isNaN(time)) return '';
    const dayNumber = Math.floor(time / dayMs);
    const offset = utcOffsetAtStartOf(dayNumber);
    const localTime = time + (offset === utcOffsetAtStartOf(dayNumber + 1) ? offset : utcOffsetAt(time));
    return formatDayNumber(Math.floor(localTime / dayMs));
  };
}

const dayTextCache = new Map<number, string>();

/** Converts a number of days since 1970 to "YYYY-MM-DD". Cached, because many transactions have the same day. */
function formatDayNumber(dayNumber: number): string {
  let text = dayTextCache.get(dayNumber);
  if (!text) {
    text = new Date(dayNumber * dayMs).toISOString().split('T', 1)[0]!;
    dayTextCache.set(dayNumber, text);
  }
  return text;
}

/** Adds days to a date "YYYY-MM-DD". Calculated in UTC, where every day has 24 hours. */
export const addDays = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00.000Z`) + days * dayMs).toISOString().slice(0, 10);

const defaultTimeZone = 'Asia/Ho_Chi_Minh';

/** Returns the given time zone, or Vietnam's if it is missing or unknown. */
export function timeZoneOrDefault(timeZone: string | undefined): string {
  if (!timeZone) return defaultTimeZone;
  try {
    getDayFormatter(timeZone);
    return timeZone;
  } catch {
    return defaultTimeZone;
  }
}

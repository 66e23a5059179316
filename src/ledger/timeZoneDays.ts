export const msPerDay = 24 * 60 * 60 * 1000;

type DayFormatter = (instant: string | number | Date) => string;
const dayFormatters = new Map<string, DayFormatter>();

/** The result isn't cached, because the user may travel to another time zone. */
export const getDeviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** Returns the day "YYYY-MM-DD" in a time zone, or an empty text if the instant is invalid. */
export const getDayAt = (instant: string | number | Date, timeZone = getDeviceTimeZone()): string =>
  getDayFormatter(timeZone)(instant);

/** Returns a function that converts times to days in a time zone. Throws if the time zone is unknown. */
export function getDayFormatter(timeZone: string): DayFormatter {
  const dayFormatter = dayFormatters.get(timeZone) ?? createDayFormatter(timeZone);
  dayFormatters.set(timeZone, dayFormatter);
  return dayFormatter;
}

/** Creates a fast function that converts times to days. `Intl.DateTimeFormat` is slow on phones. */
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
  /** Returns the difference between local time and UTC, in milliseconds. */
  const getUtcOffsetMs = (time: number): number => {
    const dateParts = Object.fromEntries(
      dateTimeFormat.formatToParts(time).map(({ type, value }) => [type, Number(value)]),
    );
    const { year = 0, month = 1, day, hour = 0, minute, second } = dateParts;
    return Date.UTC(year, month - 1, day, hour % 24, minute, second) - Math.floor(time / 1000) * 1000;
  };
  const utcOffsetMsByDay = new Map<number, number>();
  const getUtcOffsetMsAtDayStart = (daysSince1970: number): number => {
    const utcOffsetMs = utcOffsetMsByDay.get(daysSince1970) ?? getUtcOffsetMs(daysSince1970 * msPerDay);
    utcOffsetMsByDay.set(daysSince1970, utcOffsetMs);
    return utcOffsetMs;
  };
  return (instant) => {
    const utcTimeMs = new Date(instant).getTime();
    if (Number.isNaN(utcTimeMs)) return '';
    const daysSince1970 = Math.floor(utcTimeMs / msPerDay);
    const utcOffsetMs = getUtcOffsetMsAtDayStart(daysSince1970);
    const localTimeMs =
      utcTimeMs +
      (utcOffsetMs === getUtcOffsetMsAtDayStart(daysSince1970 + 1) ? utcOffsetMs : getUtcOffsetMs(utcTimeMs));
    return formatDaysSince1970(Math.floor(localTimeMs / msPerDay));
  };
}

const dayTextCache = new Map<number, string>();

/** Converts a number of days since 1970 to a date "YYYY-MM-DD". */
function formatDaysSince1970(daysSince1970: number): string {
  let dayText = dayTextCache.get(daysSince1970);
  if (!dayText) {
    dayText = new Date(daysSince1970 * msPerDay).toISOString().split('T', 1)[0]!;
    dayTextCache.set(daysSince1970, dayText);
  }
  return dayText;
}

/** Adds days to a date "YYYY-MM-DD". */
export const addDays = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00.000Z`) + days * msPerDay).toISOString().slice(0, 10);

const defaultTimeZone = 'Asia/Ho_Chi_Minh';

/** Returns the given time zone. If it is missing or unknown, returns Vietnam's time zone. */
export function getValidTimeZone(timeZone: string | undefined): string {
  if (!timeZone) return defaultTimeZone;
  try {
    getDayFormatter(timeZone);
    return timeZone;
  } catch {
    return defaultTimeZone;
  }
}

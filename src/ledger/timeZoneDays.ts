export const dayMs = 24 * 60 * 60 * 1000;

type DayOf = (instant: string | number | Date) => string;
const calendars = new Map<string, DayOf>();

/** Where the phone is. Asked each time, since it may travel. */
export const deviceTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

/**
 * The day "YYYY-MM-DD" that the calendar on the wall of a time zone shows; empty for an instant that can't be read.
 * Lists ask it for ten thousand instants at once.
 */
export const dayAt = (instant: string | number | Date, timeZone = deviceTimeZone()): string =>
  calendarOf(timeZone)(instant);

/** The calendar on the wall of a time zone. Fails for a zone that the platform does not know. */
export function calendarOf(timeZone: string): DayOf {
  const calendar = calendars.get(timeZone) ?? makeCalendar(timeZone);
  calendars.set(timeZone, calendar);
  return calendar;
}

/** Asking the platform's calendar is slow on a phone. Twice a day is enough, unless the clocks change on that day. */
function makeCalendar(timeZone: string): DayOf {
  const clock = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  });
  /** How far the clocks of the zone are ahead of UTC. */
  const leadAt = (time: number): number => {
    const shown = Object.fromEntries(
      clock.formatToParts(time).map(({ type, value }) => [type, Number(value)]),
    );
    const { year = 0, month = 1, day, hour = 0, minute, second } = shown;
    return Date.UTC(year, month - 1, day, hour % 24, minute, second) - Math.floor(time / 1000) * 1000;
  };
  const leads = new Map<number, number>();
  const leadAtStartOf = (day: number): number => {
    const lead = leads.get(day) ?? leadAt(day * dayMs);
    leads.set(day, lead);
    return lead;
  };
  return (instant) => {
    const time = new Date(instant).getTime();
    if (Number.isNaN(time)) return '';
    const day = Math.floor(time / dayMs);
    const lead = leadAtStartOf(day);
    const local = time + (lead === leadAtStartOf(day + 1) ? lead : leadAt(time));
    return dayText(Math.floor(local / dayMs));
  };
}

const dayTexts = new Map<number, string>();

/** Written once a day of the calendar: ten thousand entries lie on a few hundred of them. */
function dayText(day: number): string {
  let text = dayTexts.get(day);
  if (!text) {
    text = new Date(day * dayMs).toISOString().split('T', 1)[0]!;
    dayTexts.set(day, text);
  }
  return text;
}

/** Calendar days: no clock change makes one longer. */
export const addDays = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00.000Z`) + days * dayMs).toISOString().slice(0, 10);

const homeZone = 'Asia/Ho_Chi_Minh';

/** The zone that a profile names. An older phone doesn't know each of them, and must not fail for that. */
export function knownTimeZone(timeZone: string | undefined): string {
  if (!timeZone) return homeZone;
  try {
    calendarOf(timeZone);
    return timeZone;
  } catch {
    return homeZone;
  }
}

import { assertValid } from './documentChecks';

// What the fields of a record may hold. Everything here takes whatever was stored or received.

export const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{1,200}$/.test(value);

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(value);

export const isCurrency = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Z]{3}$/.test(value);

/** Lets the server do a piece of work once, however often it is asked for. */
export const isAttemptKey = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9._:-]{8,128}$/.test(value);

export const isRevision = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

/** Written as a day, "YYYY-MM-DD", whether or not a calendar has it. */
export const hasDayForm = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);

/** A day "YYYY-MM-DD" that stands in the calendar. */
export const isDay = (value: unknown): value is string =>
  hasDayForm(value) && !Number.isNaN(startOfDay(value));

/** In UTC; not a number for a day that no calendar has. */
function startOfDay(day: string): number {
  const time = Date.parse(`${day}T00:00:00.000Z`);
  // Engines differ on 30 February: some refuse it, some roll it over into March.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(day) ? time : Number.NaN;
}

/** Ten thousand records lie on a few hundred days. */
const knownDays = new Map<string, number>();

/** The start in UTC of a day "YYYY-MM-DD", in milliseconds. A day that no calendar has may get a complaint of its own. */
export function dayTime(day: unknown, complaint: string, unrealDay = complaint): number {
  const known = knownDays.get(day as string);
  if (known !== undefined) return known;
  assertValid(hasDayForm(day), complaint);
  const time = startOfDay(day);
  assertValid(!Number.isNaN(time), unrealDay);
  knownDays.set(day, time);
  return time;
}

const instantForm = /^\d{4}-\d{2}-\d{2}T.*(?:Z|[+-]\d{2}:\d{2})$/;

/** An instant that says how far from UTC its clock was. */
export const isInstant = (value: unknown): value is string =>
  typeof value === 'string' && instantForm.test(value) && !Number.isNaN(Date.parse(value));

/** An instant in milliseconds. */
export function instantTime(instant: unknown, complaint: string, unrealDay = complaint): number {
  assertValid(typeof instant === 'string' && instantForm.test(instant), complaint);
  dayTime(instant.slice(0, 10), unrealDay);
  const time = Date.parse(instant);
  assertValid(!Number.isNaN(time), complaint);
  return time;
}

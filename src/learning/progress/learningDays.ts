import { parseDay } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';

/** Returns the start of the day in UTC, in milliseconds. Throws if the day doesn't exist. */
export const parseLearningDay = (day: string) => parseDay(day, 'Invalid review date', 'Invalid review day');

/** The user should review a lesson this many days after completing it. */
export const reviewDelaysInDays = [7, 30] as const;
export type ReviewDelayInDays = (typeof reviewDelaysInDays)[number];
export const isReviewDelay = (value: unknown) => reviewDelaysInDays.some((offset) => offset === value);

/** Returns the days on which a lesson that was completed on `day` is due for review. */
export function reviewDueDays(day: string): string[] {
  parseLearningDay(day);
  return reviewDelaysInDays.map((offset) => addDays(day, offset));
}

/** Returns the Monday of the week that contains the day. */
export function weekStartForDay(day: string): string {
  const weekday = new Date(parseLearningDay(day)).getUTCDay();
  return addDays(day, -((weekday + 6) % 7));
}

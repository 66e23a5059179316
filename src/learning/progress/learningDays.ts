import { parseDay } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';

/** Returns the start of the day in UTC, in milliseconds. Throws if there is no such day. */
export const parseLearningDay = (day: string) => parseDay(day, 'Invalid review date', 'Invalid review day');

/** How many days after its completion a lesson is due for review. */
export const reviewOffsets = [7, 30] as const;
export type ReviewOffset = (typeof reviewOffsets)[number];
export const isReviewOffset = (value: unknown) => reviewOffsets.some((offset) => offset === value);

/** The days on which a lesson that was completed on `day` is due for review. */
export function reviewDueDays(day: string): string[] {
  parseLearningDay(day);
  return reviewOffsets.map((offset) => addDays(day, offset));
}

/** The Monday on or before a day. */
export function weekStartForDay(day: string): string {
  const weekday = new Date(parseLearningDay(day)).getUTCDay();
  return addDays(day, -((weekday + 6) % 7));
}

import { dayTime } from '@/src/ledger/recordChecks';
import { addDays } from '@/src/ledger/timeZoneDays';

/** The start of a day; fails for one that no calendar has. */
export const checkDay = (day: string) => dayTime(day, 'Invalid review date', 'Invalid review day');

/** After how many days a lesson is worth a second look. */
export const reviewOffsets = [7, 30] as const;
export type ReviewOffset = (typeof reviewOffsets)[number];
export const isReviewOffset = (value: unknown) => reviewOffsets.some((offset) => offset === value);

/** The days on which a lesson that was finished on `day` comes back, one for each offset. */
export function reviewDueDays(day: string): string[] {
  checkDay(day);
  return reviewOffsets.map((offset) => addDays(day, offset));
}

/** The Monday on or before a day. */
export function weekStartForDay(day: string): string {
  const weekday = new Date(checkDay(day)).getUTCDay();
  return addDays(day, -((weekday + 6) % 7));
}

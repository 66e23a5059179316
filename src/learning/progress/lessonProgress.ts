import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { compareTexts } from '@/src/ledger/recordLists';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { findLesson } from '../curriculum';
import type { LessonCompletion } from '../recordCompletion';
import {
  isReviewDelay,
  parseLearningDay,
  type ReviewDelayInDays,
  reviewDelaysInDays,
  reviewDueDays,
} from './learningDays';

/** The lessons that an owner has completed. Each version of a lesson is listed only once. */
export interface LearningProgressDocument {
  version: 1;
  completed: LessonCompletion[];
}

/** A completed lesson that is due for review. */
export interface DueReview {
  lessonId: string;
  version: number;
  offset: ReviewDelayInDays;
  dueDay: string;
}

type LessonVersion = Pick<LessonCompletion, 'lessonId' | 'version'>;

export const isSameLesson = (one: LessonVersion, other: LessonVersion) =>
  one.lessonId === other.lessonId && one.version === other.version;

export const isValidTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value));

export function parseProgress(storedDocument: unknown, owner: string): LearningProgressDocument {
  if (storedDocument == null) return { version: 1, completed: [] };
  const { version, completed } = getFields(storedDocument);
  assertValid(version === 1 && Array.isArray(completed), 'Unsupported learning progress');
  const completions: LessonCompletion[] = [];
  for (const storedCompletion of completed.map(getFields) as Partial<LessonCompletion>[]) {
    const { lessonId, version, xp, completedAt, reviewedOffsets } = storedCompletion;
    const completion = storedCompletion as LessonCompletion;
    assertValid(
      storedCompletion.owner === owner &&
        xp === 20 &&
        findLesson(lessonId, version) &&
        !completions.some((earlier) => isSameLesson(earlier, completion)),
      'Invalid learning history',
    );
    assertValid(completedAt === undefined || isValidTime(completedAt), 'Invalid completion date');
    assertValid(
      reviewedOffsets === undefined ||
        (Array.isArray(reviewedOffsets) &&
          reviewedOffsets.every(isReviewDelay) &&
          new Set(reviewedOffsets).size === reviewedOffsets.length),
      'Invalid review history',
    );
    completions.push({ ...completion });
  }
  return { version: 1, completed: completions };
}

/** Returns the day on which the review is due, in UTC. Undefined if the completion time is unknown. */
const getReviewDueDay = ({ completedAt }: LessonCompletion, offset: ReviewDelayInDays): string | undefined =>
  completedAt && reviewDueDays(getDayAt(completedAt, 'UTC'))[reviewDelaysInDays.indexOf(offset)];

export function isReviewDue(completion: LessonCompletion, offset: ReviewDelayInDays, day: string): boolean {
  const dueDay = getReviewDueDay(completion, offset);
  return dueDay !== undefined && dueDay <= day;
}

/** Returns the lesson reviews that are due on this day, earliest first. */
export function getDueReviews({ completed }: LearningProgressDocument, day: string): DueReview[] {
  parseLearningDay(day);
  return completed
    .flatMap((completion) =>
      reviewDelaysInDays
        .filter(
          (offset) => !completion.reviewedOffsets?.includes(offset) && isReviewDue(completion, offset, day),
        )
        .map((offset) => {
          const { lessonId, version } = completion;
          return { lessonId, version, offset, dueDay: getReviewDueDay(completion, offset)! };
        }),
    )
    .sort((a, b) => compareTexts(a.dueDay, b.dueDay) || compareTexts(a.lessonId, b.lessonId));
}

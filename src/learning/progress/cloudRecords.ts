import { assertValid, getFields } from '@/src/ledger/documentChecks';
import type { CloudLessonReview } from '@/src/session/apiReplies';
import { findLesson } from '../curriculum';
import type { LessonCompletion } from '../recordCompletion';
import { isReviewDelay } from './learningDays';
import { isValidTime, parseProgress } from './lessonProgress';
import { getWeeklyPracticeXp, parseWeeklyPractice, type WeeklyPracticeEvent } from './weeklyPractice';

const maxCloudRecords = 1000;
const isRecordList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length <= maxCloudRecords;
const hasFieldCount = (record: object, count: number) => Object.keys(record).length === count;

/** Converts completed lessons from the server to the format that is stored on the device. */
export function parseCloudCompletions(cloudCompletions: unknown, owner: string): LessonCompletion[] {
  assertValid(isRecordList(cloudCompletions), 'Invalid cloud learning progress');
  const completions = cloudCompletions
    .map(getFields)
    .map(({ lesson_id, content_version, xp, completed_at }) => {
      assertValid(isValidTime(completed_at), 'Invalid cloud completion');
      const completedAt = new Date(completed_at).toISOString();
      return { owner, lessonId: lesson_id, version: content_version, xp, completedAt };
    });
  return parseProgress({ version: 1, completed: completions }, owner).completed;
}

export function parseCloudReviews(cloudReviews: unknown): CloudLessonReview[] {
  assertValid(isRecordList(cloudReviews), 'Invalid cloud reviews');
  const seenKeys = new Set<string>();
  return cloudReviews.map(getFields).map((review) => {
    const { lessonId, contentVersion, offset } = review;
    assertValid(
      hasFieldCount(review, 3) && findLesson(lessonId, contentVersion) && isReviewDelay(offset),
      'Invalid cloud review',
    );
    const reviewKey = `${lessonId} ${contentVersion} ${offset}`;
    assertValid(!seenKeys.has(reviewKey), 'Duplicate cloud review');
    seenKeys.add(reviewKey);
    return { lessonId, contentVersion, offset } as CloudLessonReview;
  });
}

/** Converts practice weeks from the server to the format that is stored on the device. */
export function parseCloudWeeks(cloudWeeks: unknown, owner: string): WeeklyPracticeEvent[] {
  assertValid(isRecordList(cloudWeeks), 'Invalid cloud weekly practice');
  const events = cloudWeeks.map(getFields).map((week) => {
    const { weekStart, skipped } = week;
    assertValid(hasFieldCount(week, 2) && typeof skipped === 'boolean', 'Invalid cloud practice event');
    return { owner, weekStart, action: 'review-records', skipped, xp: getWeeklyPracticeXp(skipped) };
  });
  return parseWeeklyPractice({ schemaVersion: 1, events }, owner).events;
}

import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import type { CloudLessonReview } from '@/src/session/apiReplies';
import { findLesson } from '../curriculum';
import type { LessonCompletion } from '../recordCompletion';
import { isReviewDelay } from './learningDays';
import { isValidTime, parseProgress } from './lessonProgress';
import { parseWeeklyPractice, type WeeklyPracticeEvent, weeklyPracticeXp } from './weeklyPractice';

const maxRecords = 1000;
const isRecordList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length <= maxRecords;
const hasFieldCount = (record: object, count: number) => Object.keys(record).length === count;

/** Converts completed lessons from the server to the format that is stored on the device. */
export function parseCloudCompletions(cloudCompletions: unknown, owner: string): LessonCompletion[] {
  assertValid(isRecordList(cloudCompletions), 'Invalid cloud learning progress');
  const completions = cloudCompletions
    .map(fieldsOf)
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
  return cloudReviews.map(fieldsOf).map((review) => {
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
  const events = cloudWeeks.map(fieldsOf).map((week) => {
    const { weekStart, skipped } = week;
    assertValid(hasFieldCount(week, 2) && typeof skipped === 'boolean', 'Invalid cloud practice event');
    return { owner, weekStart, action: 'review-records', skipped, xp: weeklyPracticeXp(skipped) };
  });
  return parseWeeklyPractice({ schemaVersion: 1, events }, owner).events;
}

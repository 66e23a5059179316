import type {
  CloudLearningActivity,
  CloudLessonCompletion,
  CloudLessonReview,
  CloudPracticeWeek,
} from '@/src/session/apiReplies';
import { weekStartForDay } from '../progress/learningDays';
import { isReviewDue, type LearningProgressDocument } from '../progress/lessonProgress';
import type { WeeklyPracticeEvent } from '../progress/weeklyPractice';

export type LearningActivityEvent =
  ({ kind: 'review' } & CloudLessonReview) | ({ kind: 'practice' } & CloudPracticeWeek);

/** The reviews and weeks that the server lacks and would accept on this day. */
export function pendingLearningActivity(
  { completed }: LearningProgressDocument,
  weeks: readonly WeeklyPracticeEvent[],
  cloudCompletions: readonly CloudLessonCompletion[],
  cloudActivity: CloudLearningActivity,
  day: string,
): LearningActivityEvent[] {
  const currentWeek = weekStartForDay(day);
  const reviews = completed.flatMap((entry) => {
    const { lessonId, version: contentVersion, reviewedOffsets = [] } = entry;
    const verified = cloudCompletions.find(
      (row) => row.lesson_id === lessonId && row.content_version === contentVersion,
    );
    if (!verified) return [];
    // The server counts from the time that it knows itself.
    const asVerified = { ...entry, completedAt: verified.completed_at };
    return reviewedOffsets
      .filter((offset) => isReviewDue(asVerified, offset, day))
      .map((offset) => ({ kind: 'review' as const, lessonId, contentVersion, offset }))
      .filter(
        (review) =>
          !cloudActivity.reviews.some(
            (known) =>
              known.lessonId === lessonId &&
              known.contentVersion === contentVersion &&
              known.offset === review.offset,
          ),
      );
  });
  const practice = weeks
    .filter(({ weekStart, skipped }) => {
      const known = cloudActivity.practice.find((week) => week.weekStart === weekStart);
      return weekStart <= currentWeek && (!known || (known.skipped && !skipped));
    })
    .map(({ weekStart, skipped }) => ({ kind: 'practice' as const, weekStart, skipped }));
  return [...reviews, ...practice];
}

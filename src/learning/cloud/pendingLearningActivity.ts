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

/** Returns the reviews and practice weeks that have to be sent to the server on this day. */
export function pendingLearningActivity(
  { completed }: LearningProgressDocument,
  weeks: readonly WeeklyPracticeEvent[],
  cloudCompletions: readonly CloudLessonCompletion[],
  cloudActivity: CloudLearningActivity,
  day: string,
): LearningActivityEvent[] {
  const currentWeek = weekStartForDay(day);
  const reviewsToSend = completed.flatMap((completion) => {
    const { lessonId, version: contentVersion, reviewedOffsets = [] } = completion;
    const cloudCompletion = cloudCompletions.find(
      (row) => row.lesson_id === lessonId && row.content_version === contentVersion,
    );
    if (!cloudCompletion) return [];
    // The server uses its own completion time to decide whether a review is due, so this function uses it too.
    const verifiedCompletion = { ...completion, completedAt: cloudCompletion.completed_at };
    return reviewedOffsets
      .filter((offset) => isReviewDue(verifiedCompletion, offset, day))
      .map((offset) => ({ kind: 'review' as const, lessonId, contentVersion, offset }))
      .filter(
        (review) =>
          !cloudActivity.reviews.some(
            (cloudReview) =>
              cloudReview.lessonId === lessonId &&
              cloudReview.contentVersion === contentVersion &&
              cloudReview.offset === review.offset,
          ),
      );
  });
  const practiceWeeksToSend = weeks
    .filter(({ weekStart, skipped }) => {
      const cloudWeek = cloudActivity.practice.find((week) => week.weekStart === weekStart);
      return weekStart <= currentWeek && (!cloudWeek || (cloudWeek.skipped && !skipped));
    })
    .map(({ weekStart, skipped }) => ({ kind: 'practice' as const, weekStart, skipped }));
  return [...reviewsToSend, ...practiceWeeksToSend];
}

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

/** Returns the lesson reviews and practice weeks that must be sent to the server. */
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
    // The server calculates the review dates from its own completion time, so this function uses the same time.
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

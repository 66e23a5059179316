import { getDayAt } from '@/src/ledger/timeZoneDays';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { type LessonCompletion, recordCompletion } from '../recordCompletion';
import { parseCloudCompletions, parseCloudReviews } from './cloudRecords';
import { parseLearningDay, type ReviewDelayInDays } from './learningDays';
import { createLearningDocumentStore } from './learningDocument';
import { getDueReviews, isReviewDue, isSameLesson, parseProgress } from './lessonProgress';

/** Stores the completed lessons and reviews of each owner. */
export function createLearningProgressStore(storage: OwnerStorage, now = () => new Date()) {
  const progressDocumentStore = createLearningDocumentStore(storage, parseProgress);

  const changeCompletions = (owner: string, update: (completed: LessonCompletion[]) => LessonCompletion[]) =>
    progressDocumentStore.change(owner, ({ completed }) => ({ version: 1, completed: update(completed) }));

  return {
    load: progressDocumentStore.load,
    subscribe: progressDocumentStore.subscribe,

    /** Records a completed lesson. If it was completed before, the first completion time stays. */
    async complete(owner: string, lessonId: string, version: number) {
      if (!findLesson(lessonId, version)) throw new Error('Unknown lesson version');
      return changeCompletions(owner, (completed) =>
        recordCompletion(completed, owner, lessonId, version).map((completion) =>
          completed.includes(completion) ? completion : { ...completion, completedAt: now().toISOString() },
        ),
      );
    },

    review: (owner: string, lessonId: string, version: number, offset: ReviewDelayInDays) =>
      changeCompletions(owner, (completed) => {
        const reviewedCompletion = completed.find((completion) =>
          isSameLesson(completion, { lessonId, version }),
        );
        if (!reviewedCompletion || !isReviewDue(reviewedCompletion, offset, getDayAt(now(), 'UTC'))) {
          throw new Error('Review is not due');
        }
        return completed.map((completion) =>
          completion === reviewedCompletion ? addReviews(completion, [offset]) : completion,
        );
      }),

    async dueReviews(owner: string, day: string) {
      parseLearningDay(day);
      return getDueReviews(await progressDocumentStore.load(owner), day);
    },

    /** Adds lessons that were completed on other devices. */
    async mergeVerified(owner: string, cloudCompletions: unknown) {
      const verifiedCompletions = parseCloudCompletions(cloudCompletions, owner);
      return changeCompletions(owner, (completed) => {
        const completionsWithVerifiedTimes = completed.map((completion) => ({
          ...verifiedCompletions.find((other) => isSameLesson(other, completion)),
          ...completion,
        }));
        const newCompletions = verifiedCompletions.filter(
          (completion) => !completed.some((other) => isSameLesson(other, completion)),
        );
        return [...completionsWithVerifiedTimes, ...newCompletions];
      });
    },

    async mergeReviews(owner: string, cloudReviews: unknown) {
      const reviews = parseCloudReviews(cloudReviews);
      return changeCompletions(owner, (completed) =>
        completed.map((completion) => {
          const reviewDelays = reviews
            .filter(({ lessonId, contentVersion: version }) =>
              isSameLesson(completion, { lessonId, version }),
            )
            .map(({ offset }) => offset);
          const mergedCompletion = addReviews(completion, reviewDelays);
          return {
            ...mergedCompletion,
            reviewedOffsets: mergedCompletion.reviewedOffsets.sort((a, b) => a - b),
          };
        }),
      );
    },
  };
}

const addReviews = (completion: LessonCompletion, reviewDelays: ReviewDelayInDays[]) => ({
  ...completion,
  reviewedOffsets: [...new Set([...(completion.reviewedOffsets ?? []), ...reviewDelays])],
});

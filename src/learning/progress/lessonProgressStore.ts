import { dayAt } from '@/src/ledger/timeZoneDays';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { type LessonCompletion, recordCompletion } from '../recordCompletion';
import { parseCloudCompletions, parseCloudReviews } from './cloudRecords';
import { parseLearningDay, type ReviewOffset } from './learningDays';
import { createLearningDocument } from './learningDocument';
import { getDueReviews, isReviewDue, isSameLesson, parseProgress } from './lessonProgress';

/** Stores the completed lessons and reviews of each owner. */
export function createLearningProgressStore(storage: OwnerStorage, now = () => new Date()) {
  const documents = createLearningDocument(storage, parseProgress);

  const changeCompletions = (owner: string, update: (completed: LessonCompletion[]) => LessonCompletion[]) =>
    documents.change(owner, ({ completed }) => ({ version: 1, completed: update(completed) }));

  return {
    load: documents.load,
    subscribe: documents.subscribe,

    /** Keeps the time of the first completion if this version was completed before. */
    async complete(owner: string, lessonId: string, version: number) {
      if (!findLesson(lessonId, version)) throw new Error('Unknown lesson version');
      return changeCompletions(owner, (completed) =>
        recordCompletion(completed, owner, lessonId, version).map((completion) =>
          completed.includes(completion) ? completion : { ...completion, completedAt: now().toISOString() },
        ),
      );
    },

    review: (owner: string, lessonId: string, version: number, offset: ReviewOffset) =>
      changeCompletions(owner, (completed) => {
        const reviewedCompletion = completed.find((completion) =>
          isSameLesson(completion, { lessonId, version }),
        );
        if (!reviewedCompletion || !isReviewDue(reviewedCompletion, offset, dayAt(now(), 'UTC'))) {
          throw new Error('Review is not due');
        }
        return completed.map((completion) =>
          completion === reviewedCompletion ? addReviews(completion, [offset]) : completion,
        );
      }),

    async dueReviews(owner: string, day: string) {
      parseLearningDay(day);
      return getDueReviews(await documents.load(owner), day);
    },

    /** Adds the completions that only the server has. A known completion keeps its time, if it has one. */
    async mergeVerified(owner: string, cloudCompletions: unknown) {
      const verified = parseCloudCompletions(cloudCompletions, owner);
      return changeCompletions(owner, (completed) => {
        const withVerifiedTimes = completed.map((completion) => ({
          ...verified.find((other) => isSameLesson(other, completion)),
          ...completion,
        }));
        const newCompletions = verified.filter(
          (completion) => !completed.some((other) => isSameLesson(other, completion)),
        );
        return [...withVerifiedTimes, ...newCompletions];
      });
    },

    async mergeReviews(owner: string, cloudReviews: unknown) {
      const reviews = parseCloudReviews(cloudReviews);
      return changeCompletions(owner, (completed) =>
        completed.map((completion) => {
          const offsets = reviews
            .filter(({ lessonId, contentVersion: version }) =>
              isSameLesson(completion, { lessonId, version }),
            )
            .map(({ offset }) => offset);
          const merged = addReviews(completion, offsets);
          return { ...merged, reviewedOffsets: merged.reviewedOffsets.sort((a, b) => a - b) };
        }),
      );
    },
  };
}

const addReviews = (completion: LessonCompletion, offsets: ReviewOffset[]) => ({
  ...completion,
  reviewedOffsets: [...new Set([...(completion.reviewedOffsets ?? []), ...offsets])],
});

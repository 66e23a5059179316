import { dayAt } from '@/src/ledger/timeZoneDays';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { type LessonCompletion, recordCompletion } from '../recordCompletion';
import { parseCloudCompletions, parseCloudReviews } from './cloudRecords';
import { checkDay, type ReviewOffset } from './learningDays';
import { learningDocument } from './learningDocument';
import { isReviewDue, isSameLesson, parseProgress, reviewsDue } from './lessonProgress';

/** Keeps what each owner has finished and looked at again. */
export function createLearningProgressStore(storage: OwnerStorage, now = () => new Date()) {
  const documents = learningDocument(storage, parseProgress);

  const change = (owner: string, next: (completed: LessonCompletion[]) => LessonCompletion[]) =>
    documents.change(owner, ({ completed }) => ({ version: 1, completed: next(completed) }));

  return {
    load: documents.load,
    subscribe: documents.subscribe,

    /** Counts once: the first time of each version of a lesson stays. */
    async complete(owner: string, lessonId: string, version: number) {
      if (!findLesson(lessonId, version)) throw new Error('Unknown lesson version');
      return change(owner, (completed) =>
        recordCompletion(completed, owner, lessonId, version).map((entry) =>
          completed.includes(entry) ? entry : { ...entry, completedAt: now().toISOString() },
        ),
      );
    },

    review: (owner: string, lessonId: string, version: number, offset: ReviewOffset) =>
      change(owner, (completed) => {
        const reviewed = completed.find((entry) => isSameLesson(entry, { lessonId, version }));
        if (!reviewed || !isReviewDue(reviewed, offset, dayAt(now(), 'UTC'))) {
          throw new Error('Review is not due');
        }
        return completed.map((entry) => (entry === reviewed ? withReviews(entry, [offset]) : entry));
      }),

    async dueReviews(owner: string, day: string) {
      checkDay(day);
      return reviewsDue(await documents.load(owner), day);
    },

    /** Takes over what the server has verified. The time that is known here stays. */
    async mergeVerified(owner: string, cloudCompletions: unknown) {
      const verified = parseCloudCompletions(cloudCompletions, owner);
      return change(owner, (completed) => {
        const timed = completed.map((entry) => ({
          ...verified.find((other) => isSameLesson(other, entry)),
          ...entry,
        }));
        const unknown = verified.filter((entry) => !completed.some((other) => isSameLesson(other, entry)));
        return [...timed, ...unknown];
      });
    },

    async mergeReviews(owner: string, cloudReviews: unknown) {
      const reviews = parseCloudReviews(cloudReviews);
      return change(owner, (completed) =>
        completed.map((entry) => {
          const offsets = reviews
            .filter(({ lessonId, contentVersion: version }) => isSameLesson(entry, { lessonId, version }))
            .map(({ offset }) => offset);
          const merged = withReviews(entry, offsets);
          return { ...merged, reviewedOffsets: merged.reviewedOffsets.sort((a, b) => a - b) };
        }),
      );
    },
  };
}

const withReviews = (entry: LessonCompletion, offsets: ReviewOffset[]) => ({
  ...entry,
  reviewedOffsets: [...new Set([...(entry.reviewedOffsets ?? []), ...offsets])],
});

import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { useNow } from '@/src/design/useNow';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { randomUuid } from '@/src/platform/encryption';
import { type BlockAnswers, legacyQuizAnswers } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import type { LearningDraft } from '../progress/draftStore';
import type { ReviewDelayInDays } from '../progress/learningDays';
import { learningAttempts, learningDrafts, learningProgress } from '../progress/learningStores';
import { type DueReview, isSameLesson, type LearningProgressDocument } from '../progress/lessonProgress';

/** Runs a task that reads or writes the storage. If the task fails, sets `failed` and returns undefined. */
type RunStorageTask = <Result>(task: () => Promise<Result>) => Promise<Result | undefined>;

const createDraft = (lesson: BlockLesson, answers: BlockAnswers): LearningDraft => ({
  lessonId: lesson.lessonId,
  version: lesson.version,
  answers: legacyQuizAnswers(lesson, answers),
});

/** Loads and saves the user's completed lessons and the answers of a started lesson. */
export function useLearningRecords(owner: string) {
  const [progress, setProgress] = useState<LearningProgressDocument | null>(null);
  /** The answers of a started lesson. Undefined until they are loaded, null if no lesson is started. */
  const [draft, setDraft] = useState<LearningDraft | null>();
  const [failed, setFailed] = useState(false);

  const runStorageTask: RunStorageTask = useCallback(async (task) => {
    try {
      return await task();
    } catch {
      setFailed(true);
    }
  }, []);

  // An older load always ends before a newer one, so it can't replace newer data.
  const loadProgress = useCallback(async () => setProgress(await learningProgress.load(owner)), [owner]);

  const reload = () =>
    runStorageTask(async () => {
      const storedDraft = await learningDrafts.load(owner);
      await loadProgress();
      // Saves the current answers again, because saving them may have failed.
      if (draft) await learningDrafts.save(owner, draft);
      else if (draft === undefined) setDraft(storedDraft);
      setFailed(false);
    });

  const loadRecords = useEffectEvent(reload);
  useEffect(() => {
    void loadRecords();
    return learningProgress.subscribe(owner, () => void runStorageTask(loadProgress));
  }, [owner, loadProgress, runStorageTask]);

  return {
    progress,
    draft: draft ?? null,
    dueReviews: useDueReviews(owner, progress, runStorageTask),
    ready: progress !== null && draft !== undefined,
    failed,
    reload,

    /** Saves the answers without waiting for the result. */
    saveAnswers(lesson: BlockLesson, answers: BlockAnswers) {
      const newDraft = createDraft(lesson, answers);
      setDraft(newDraft);
      if (!failed) void runStorageTask(() => learningDrafts.save(owner, newDraft));
    },

    /** Saves a finished lesson or review. Returns the earned XP, or undefined if saving failed. */
    async finishLesson(lesson: BlockLesson, reviewDelay: ReviewDelayInDays | null, answers: BlockAnswers) {
      if (failed) return;
      const { lessonId, version } = lesson;
      const isFirstCompletion =
        !reviewDelay && !progress?.completed.some((completion) => isSameLesson(completion, lesson));
      const updatedProgress = await runStorageTask(() =>
        reviewDelay
          ? learningProgress.review(owner, lessonId, version, reviewDelay)
          : learningProgress.complete(owner, lessonId, version),
      );
      if (!updatedProgress) return;
      setProgress(updatedProgress);

      const finishedDraft = createDraft(lesson, answers);
      setDraft((current) => (current?.lessonId === lessonId ? null : current));
      void runStorageTask(() => learningDrafts.clearIfUnchanged(owner, finishedDraft));
      if (featureFlags.learningCloud && isFirstCompletion && owner !== guestOwnerId) {
        const givenAnswers = finishedDraft.answers.filter((answer) => answer !== null);
        const quizAttempt = { key: randomUuid(), lessonId, contentVersion: version, answers: givenAnswers };
        void runStorageTask(() => learningAttempts.enqueue(owner, quizAttempt));
      }
      return isFirstCompletion
        ? updatedProgress.completed.find((completion) => isSameLesson(completion, lesson))?.xp
        : 0;
    },
  };
}

/** Returns the lessons that the user should review today. A new day begins at midnight UTC. */
function useDueReviews(
  owner: string,
  progress: LearningProgressDocument | null,
  runStorageTask: RunStorageTask,
) {
  const [dueReviews, setDueReviews] = useState<DueReview[]>([]);
  const today = getDayAt(useNow(progress), 'UTC');
  useEffect(() => {
    if (!progress) return;
    let isCurrent = true;
    void runStorageTask(async () => {
      const reviews = await learningProgress.dueReviews(owner, today);
      if (isCurrent) setDueReviews(reviews);
    });
    return () => {
      isCurrent = false;
    };
  }, [owner, progress, today, runStorageTask]);
  return dueReviews;
}

import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { useNow } from '@/src/design/useNow';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { dayAt } from '@/src/ledger/timeZoneDays';
import { randomUuid } from '@/src/platform/encryption';
import { type BlockAnswers, legacyQuizAnswers } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import type { LearningDraft } from '../progress/draftStore';
import type { ReviewOffset } from '../progress/learningDays';
import { learningAttempts, learningDrafts, learningProgress } from '../progress/learningStores';
import { type DueReview, isSameLesson, type LearningProgressDocument } from '../progress/lessonProgress';

type Attempt = <Result>(work: () => Promise<Result>) => Promise<Result | undefined>;

const draftOf = (lesson: BlockLesson, answers: BlockAnswers): LearningDraft => ({
  lessonId: lesson.lessonId,
  version: lesson.version,
  answers: legacyQuizAnswers(lesson, answers),
});

/**
 * What one owner has learned and what waits half-way. Once something could not be read or written, nothing more is
 * written until a `reload` succeeds.
 */
export function useLearningRecords(owner: string) {
  const [progress, setProgress] = useState<LearningProgressDocument | null>(null);
  /** Undefined until it was read. */
  const [draft, setDraft] = useState<LearningDraft | null>();
  const [failed, setFailed] = useState(false);

  const attempt: Attempt = useCallback(async (work) => {
    try {
      return await work();
    } catch {
      setFailed(true);
    }
  }, []);

  // The store answers in the order in which it was asked: what is drawn last is the newest.
  const readProgress = useCallback(async () => setProgress(await learningProgress.load(owner)), [owner]);

  const reload = () =>
    attempt(async () => {
      const stored = await learningDrafts.load(owner);
      await readProgress();
      // Answers that could not be saved are still worth more than those of before.
      if (draft) await learningDrafts.save(owner, draft);
      else if (draft === undefined) setDraft(stored);
      setFailed(false);
    });

  const begin = useEffectEvent(reload);
  useEffect(() => {
    void begin();
    return learningProgress.subscribe(owner, () => void attempt(readProgress));
  }, [owner, readProgress, attempt]);

  return {
    progress,
    draft: draft ?? null,
    dueReviews: useDueReviews(owner, progress, attempt),
    ready: progress !== null && draft !== undefined,
    failed,
    reload,

    /** Keeps nobody waiting: quick answers are written in their order. */
    keepAnswers(lesson: BlockLesson, answers: BlockAnswers) {
      const next = draftOf(lesson, answers);
      setDraft(next);
      if (!failed) void attempt(() => learningDrafts.save(owner, next));
    },

    /** Records the end of a lesson, or of its review, and gives the XP that it earned; nothing if it is not stored. */
    async finish(lesson: BlockLesson, offset: ReviewOffset | null, answers: BlockAnswers) {
      if (failed) return;
      const { lessonId, version } = lesson;
      const isNew = !offset && !progress?.completed.some((entry) => isSameLesson(entry, lesson));
      const stored = await attempt(() =>
        offset
          ? learningProgress.review(owner, lessonId, version, offset)
          : learningProgress.complete(owner, lessonId, version),
      );
      if (!stored) return;
      setProgress(stored);

      const finished = draftOf(lesson, answers);
      setDraft((held) => (held?.lessonId === lessonId ? null : held));
      void attempt(() => learningDrafts.clearIfUnchanged(owner, finished));
      if (featureFlags.learningCloud && isNew && owner !== guestOwnerId) {
        const given = finished.answers.filter((answer) => answer !== null);
        const quiz = { key: randomUuid(), lessonId, contentVersion: version, answers: given };
        void attempt(() => learningAttempts.enqueue(owner, quiz));
      }
      return isNew ? stored.completed.find((entry) => isSameLesson(entry, lesson))?.xp : 0;
    },
  };
}

/** Due by the days of UTC, looked up anew when the day or the progress changes. */
function useDueReviews(owner: string, progress: LearningProgressDocument | null, attempt: Attempt) {
  const [due, setDue] = useState<DueReview[]>([]);
  const today = dayAt(useNow(progress), 'UTC');
  useEffect(() => {
    if (!progress) return;
    let current = true;
    void attempt(async () => {
      const reviews = await learningProgress.dueReviews(owner, today);
      if (current) setDue(reviews);
    });
    return () => {
      current = false;
    };
  }, [owner, progress, today, attempt]);
  return due;
}

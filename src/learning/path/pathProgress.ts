import {
  type BlockAnswers,
  blockAnswersFromLegacy,
  type LessonPathState,
  lessonPathStates,
} from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import type { LearningDraft } from '../progress/draftStore';

/** Where a learner stands on the path. */
export interface Standing {
  states: Map<string, LessonPathState>;
  /** The first lesson that is not done; none when all are. */
  next: BlockLesson | null;
  /** The lesson that waits half-way, else the next one. */
  today: BlockLesson | null;
}

export function standingOf(
  lessons: readonly BlockLesson[],
  completedIds: ReadonlySet<string>,
  draft: LearningDraft | null,
): Standing {
  const states = lessonPathStates(
    lessons.map(({ lessonId }) => lessonId),
    completedIds,
  );
  const next = lessons.find(({ lessonId }) => states.get(lessonId) === 'current') ?? null;
  const begun = draft?.answers.some((answer) => answer !== null) ? draft.lessonId : null;
  const halfWay = lessons.find(({ lessonId }) => lessonId === begun && !completedIds.has(lessonId));
  if (halfWay) states.set(halfWay.lessonId, 'inProgress');
  return { states, next, today: halfWay ?? next };
}

/** Where a lesson goes on: behind the last answer that a draft has kept of it. */
export function resume(
  lesson: BlockLesson,
  draft: LearningDraft | null,
): { answers: BlockAnswers; index: number } {
  const { lessonId, version, blocks } = lesson;
  const kept = draft?.lessonId === lessonId && draft.version === version ? draft.answers : [];
  const answers = blockAnswersFromLegacy(lesson, kept);
  const lastAnswered = blocks.findLastIndex(({ id }) => id in answers);
  return { answers, index: Math.min(lastAnswered + 1, blocks.length - 1) };
}

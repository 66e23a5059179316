import {
  type BlockAnswers,
  blockAnswersFromLegacy,
  type LessonPathState,
  lessonPathStates,
} from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import type { LearningDraft } from '../progress/draftStore';

/** The state of each lesson by lesson id, and the lessons that the user can do next. */
export interface PathProgress {
  states: Map<string, LessonPathState>;
  /** The first lesson that isn't completed. Null if all are. */
  nextLesson: BlockLesson | null;
  /** The started lesson, or the next one if none is started. */
  todayLesson: BlockLesson | null;
}

export function getPathProgress(
  lessons: readonly BlockLesson[],
  completedIds: ReadonlySet<string>,
  draft: LearningDraft | null,
): PathProgress {
  const states = lessonPathStates(
    lessons.map(({ lessonId }) => lessonId),
    completedIds,
  );
  const nextLesson = lessons.find(({ lessonId }) => states.get(lessonId) === 'current') ?? null;
  const startedLessonId = draft?.answers.some((answer) => answer !== null) ? draft.lessonId : null;
  const startedLesson = lessons.find(
    ({ lessonId }) => lessonId === startedLessonId && !completedIds.has(lessonId),
  );
  if (startedLesson) states.set(startedLesson.lessonId, 'inProgress');
  return { states, nextLesson, todayLesson: startedLesson ?? nextLesson };
}

/** Returns the saved answers of a lesson, and the index of the block after the last answered one. */
export function getResumePosition(
  lesson: BlockLesson,
  draft: LearningDraft | null,
): { answers: BlockAnswers; index: number } {
  const { lessonId, version, blocks } = lesson;
  const savedAnswers = draft?.lessonId === lessonId && draft.version === version ? draft.answers : [];
  const answers = blockAnswersFromLegacy(lesson, savedAnswers);
  const lastAnswered = blocks.findLastIndex(({ id }) => id in answers);
  return { answers, index: Math.min(lastAnswered + 1, blocks.length - 1) };
}

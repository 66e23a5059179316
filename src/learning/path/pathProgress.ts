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
  /** The first incomplete lesson. Null if all lessons are completed. */
  nextLesson: BlockLesson | null;
  /** The lesson that the user has started, or else the next lesson. */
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

/** Returns the saved answers of a lesson, and the index of the block where the user continues. */
export function getSavedAnswersAndPosition(
  lesson: BlockLesson,
  draft: LearningDraft | null,
): { answers: BlockAnswers; blockIndex: number } {
  const { lessonId, version, blocks } = lesson;
  const savedAnswers = draft?.lessonId === lessonId && draft.version === version ? draft.answers : [];
  const answers = blockAnswersFromLegacy(lesson, savedAnswers);
  const lastAnsweredIndex = blocks.findLastIndex(({ id }) => id in answers);
  return { answers, blockIndex: Math.min(lastAnsweredIndex + 1, blocks.length - 1) };
}

import type { BlockLesson, LessonBlock, QuizBlock } from './lessonBlocks';

/**
 * The answers of one play by block id: the chosen place for a question, 0 (myth) or 1 (fact) for a myth,
 * the guess for an estimate. 0 is an answer like any other: ask whether there is one, never whether it is true.
 */
export type BlockAnswers = Readonly<Record<string, number>>;

export type LessonPathState = 'done' | 'current' | 'inProgress' | 'locked';

/** The first lesson that is not done is the current one; the rest wait behind it. */
export function lessonPathStates(
  lessonIds: readonly string[],
  completedIds: ReadonlySet<string>,
): Map<string, LessonPathState> {
  const current = lessonIds.find((id) => !completedIds.has(id));
  return new Map(
    lessonIds.map((id) => [id, completedIds.has(id) ? 'done' : id === current ? 'current' : 'locked']),
  );
}

export function quizBlocks(lesson: BlockLesson): QuizBlock[] {
  return lesson.blocks.filter((block) => block.type === 'quiz');
}

const hasAnswer = (block: LessonBlock, answers: BlockAnswers) => block.id in answers;

export function blockAnswered(block: LessonBlock, answers: BlockAnswers): boolean {
  return block.type === 'card' || hasAnswer(block, answers);
}

export function scoreLessonQuiz(lesson: BlockLesson, answers: BlockAnswers) {
  const questions = quizBlocks(lesson);
  const answered = questions.filter((block) => hasAnswer(block, answers));
  return {
    total: questions.length,
    answered: answered.length,
    correct: answered.filter((block) => answers[block.id] === block.correctIndex).length,
    complete: answered.length === questions.length,
  };
}

/** The form that a saved draft keeps: one entry for each question, in the curriculum's order. */
export function legacyQuizAnswers(lesson: BlockLesson, answers: BlockAnswers): (number | null)[] {
  const questions = quizBlocks(lesson);
  const list: (number | null)[] = questions.map(() => null);
  for (const block of questions) list[block.questionIndex] = answers[block.id] ?? null;
  return list;
}

export function blockAnswersFromLegacy(lesson: BlockLesson, list: readonly unknown[]): BlockAnswers {
  const answers: Record<string, number> = {};
  for (const { id, questionIndex, choices } of quizBlocks(lesson)) {
    const answer = list[questionIndex];
    if (Number.isInteger(answer) && choices[answer as number]) answers[id] = answer as number;
  }
  return answers;
}

import type { BlockLesson, LessonBlock, QuizBlock } from './lessonBlocks';

/** The user's answers by block id. An answer is the index of the chosen option or, for an estimate, the amount. */
export type BlockAnswers = Readonly<Record<string, number>>;

export type LessonPathState = 'done' | 'current' | 'inProgress' | 'locked';

/** Returns whether each lesson is completed ("done"), next ("current") or still locked. */
export function lessonPathStates(
  lessonIds: readonly string[],
  completedIds: ReadonlySet<string>,
): Map<string, LessonPathState> {
  const currentLessonId = lessonIds.find((id) => !completedIds.has(id));
  return new Map(
    lessonIds.map((id) => [
      id,
      completedIds.has(id) ? 'done' : id === currentLessonId ? 'current' : 'locked',
    ]),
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
  const answeredQuestions = questions.filter((block) => hasAnswer(block, answers));
  return {
    total: questions.length,
    answered: answeredQuestions.length,
    correct: answeredQuestions.filter((block) => answers[block.id] === block.correctIndex).length,
    complete: answeredQuestions.length === questions.length,
  };
}

/** Converts the answers to the saved format: one value for each question, in the order of the curriculum. */
export function legacyQuizAnswers(lesson: BlockLesson, answers: BlockAnswers): (number | null)[] {
  const questions = quizBlocks(lesson);
  const quizAnswers: (number | null)[] = questions.map(() => null);
  for (const block of questions) quizAnswers[block.questionIndex] = answers[block.id] ?? null;
  return quizAnswers;
}

export function blockAnswersFromLegacy(lesson: BlockLesson, quizAnswers: readonly unknown[]): BlockAnswers {
  const answers: Record<string, number> = {};
  for (const { id, questionIndex, choices } of quizBlocks(lesson)) {
    const answer = quizAnswers[questionIndex];
    if (Number.isInteger(answer) && choices[answer as number]) answers[id] = answer as number;
  }
  return answers;
}

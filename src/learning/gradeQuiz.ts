import type { CurriculumLesson } from './curriculumDocument';

export interface QuizGrade {
  correct: number;
  total: number;
  /** For each question, what the chosen answer has to say. */
  explanations: string[];
}

/** Grades one complete set of answers: for each question, in order, the place of the chosen answer. */
export function gradeQuiz({ questions }: CurriculumLesson, answers: readonly unknown[]): QuizGrade {
  const chosen = questions.map(({ choices }, index) => {
    const answer = answers[index];
    return Number.isInteger(answer) ? choices[answer as number] : undefined;
  });
  if (answers.length !== questions.length || chosen.includes(undefined)) {
    throw new Error('Complete the quiz first');
  }
  return {
    correct: questions.filter(({ correctIndex }, index) => answers[index] === correctIndex).length,
    total: questions.length,
    explanations: chosen.map((choice) => choice!.explanation),
  };
}

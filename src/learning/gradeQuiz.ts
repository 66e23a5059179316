import type { CurriculumLesson } from './curriculumDocument';

export interface QuizGrade {
  correct: number;
  total: number;
  /** The explanations of the answers that the user chose, one for each question. */
  explanations: string[];
}

/** Grades a completed quiz. Throws if an answer is missing or invalid. */
export function gradeQuiz({ questions }: CurriculumLesson, answers: readonly unknown[]): QuizGrade {
  const chosenChoices = questions.map(({ choices }, index) => {
    const answer = answers[index];
    return Number.isInteger(answer) ? choices[answer as number] : undefined;
  });
  if (answers.length !== questions.length || chosenChoices.includes(undefined)) {
    throw new Error('Complete the quiz first');
  }
  return {
    correct: questions.filter(({ correctIndex }, index) => answers[index] === correctIndex).length,
    total: questions.length,
    explanations: chosenChoices.map((choice) => choice!.explanation),
  };
}

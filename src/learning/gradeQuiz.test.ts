/*
 * Checks that a quiz is scored against its correct indexes, and that an incomplete or malformed
 * answer list throws instead of being graded.
 */
import type { CurriculumLesson } from './curriculumDocument';
import { gradeQuiz } from './gradeQuiz';

/**
 * Each explanation joins the choice and the correct index, so 'a1' shows that choice a was picked
 * in the third question.
 */
const question = (correctIndex: number) => ({
  prompt: '?',
  correctIndex,
  choices: ['a', 'b', 'c'].map((text) => ({ text, explanation: `${text}${correctIndex}` })),
});
const lesson = { questions: [question(2), question(0), question(1)] } as CurriculumLesson;

test('counts the correct answers of a quiz', () => {
  expect(gradeQuiz(lesson, [2, 0, 0])).toEqual({ correct: 2, total: 3, explanations: ['c2', 'a0', 'a1'] });
});

test.each([
  [[2, 0]],
  [[2, 0, 1, 1]],
  [[2, 0, null]],
  [[2, 0, 3]],
  [[2, 0, -1]],
  [[2, 0, 0.5]],
  [[2, 0, '1']],
])('rejects invalid quiz answers: %j', (answers) => {
  expect(() => gradeQuiz(lesson, answers)).toThrow('Complete the quiz first');
});

/*
 * Tests the path states, the quiz score and the conversion to and from the saved answers. The
 * shared lesson has its questions in the order 2, 0, 1, so code that uses the block position
 * instead of the question index fails.
 */
import {
  blockAnswered,
  blockAnswersFromLegacy,
  legacyQuizAnswers,
  lessonPathStates,
  scoreLessonQuiz,
} from './lessonAnswers';
import type { BlockLesson, LessonBlock } from './lessonBlocks';

const quiz = (id: string, questionIndex: number) => ({
  type: 'quiz',
  id,
  questionIndex,
  correctIndex: 1,
  choices: [{}, {}, {}],
});
// The questions are in a different order than in the curriculum.
const lesson = {
  blocks: [
    { type: 'card', id: 'card' },
    quiz('third', 2),
    quiz('first', 0),
    { type: 'myth', id: 'myth' },
    quiz('second', 1),
  ],
} as BlockLesson;

test('unlocks only the next lesson', () => {
  // Lesson 4 was completed before lesson 3. It stays done, and the first gap, lesson 3, becomes
  // the current one.
  const states = lessonPathStates(['1', '2', '3', '4', '5', '6'], new Set(['1', '2', '4']));
  expect([...states.values()]).toEqual(['done', 'done', 'current', 'done', 'locked', 'locked']);
  expect([...lessonPathStates(['1'], new Set(['1'])).values()]).toEqual(['done']);
});

test('counts only answers to quiz questions', () => {
  // The myth answer 1 equals the correct index of the questions, but must not change the score.
  expect(scoreLessonQuiz(lesson, { first: 1, second: 0, myth: 1 })).toEqual({
    total: 3,
    answered: 2,
    correct: 1,
    complete: false,
  });
  // Without questions, 0 of 0 are answered, which counts as complete.
  expect(scoreLessonQuiz({ blocks: [] } as unknown as BlockLesson, {})).toEqual({
    total: 0,
    answered: 0,
    correct: 0,
    complete: true,
  });
});

test('lets the user skip text cards, but not questions', () => {
  const [card, , , myth] = lesson.blocks as [LessonBlock, LessonBlock, LessonBlock, LessonBlock];
  expect(blockAnswered(card, {})).toBe(true);
  expect(blockAnswered(myth, {})).toBe(false);
  expect(blockAnswered(myth, { myth: 0 })).toBe(true);
});

test('ignores invalid answers in a saved lesson', () => {
  expect(legacyQuizAnswers(lesson, { first: 0, third: 2, myth: 0 })).toEqual([0, null, 2]);
  expect(blockAnswersFromLegacy(lesson, [0, null, 2, 1])).toEqual({ first: 0, third: 2 });
  // Each question has three choices, so 3 is one too high.
  expect(blockAnswersFromLegacy(lesson, [3, -1, 0.5])).toEqual({});
  expect(blockAnswersFromLegacy(lesson, [])).toEqual({});
});

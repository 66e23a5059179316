import { curriculum, findLesson } from './curriculum';

test('what learners have stored goes on meaning the same lessons', () => {
  // Progress, drafts and reviews on people's phones name a lesson, its version and the places of its answers. A document
  // that names anything else is refused whole: whoever changes one of these shuts learning for everybody who has begun.
  // Words may change freely.
  const numbers = Array.from({ length: 30 }, (_, index) => String(index + 1).padStart(2, '0'));
  for (const number of numbers) {
    const lesson = findLesson(`tandry.vi.financial.v1.${number}`, 1);
    expect([number, lesson?.questions.map(({ choices }) => choices.length)]).toEqual([number, [3, 3, 3]]);
  }
  expect(curriculum.lessons).toHaveLength(numbers.length);
});

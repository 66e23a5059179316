import { curriculum, findLesson } from './curriculum';

test('the lessons still match the saved learning progress', () => {
  // Lesson ids, versions and answers must not change, because saved progress depends on them.
  const lessonNumbers = Array.from({ length: 30 }, (_, index) => String(index + 1).padStart(2, '0'));
  for (const lessonNumber of lessonNumbers) {
    const lesson = findLesson(`tandry.vi.financial.v1.${lessonNumber}`, 1);
    expect([lessonNumber, lesson?.questions.map(({ choices }) => choices.length)]).toEqual([
      lessonNumber,
      [3, 3, 3],
    ]);
  }
  expect(curriculum.lessons).toHaveLength(lessonNumbers.length);
});

import { curriculum, findLesson } from './curriculum';

test('the lessons still match the saved learning progress', () => {
  // Saved progress contains lesson ids, versions and answer indexes. Changing them would make it invalid.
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

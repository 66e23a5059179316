import { curriculum, findLesson } from './curriculum';

test('the lessons still match the progress that users have stored', () => {
  // Stored progress, drafts and reviews refer to a lesson by its id and version, and to answers by their index. If one
  // of these changes, the stored data becomes invalid, and learning stops working for all users who have started. Texts
  // may change freely.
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

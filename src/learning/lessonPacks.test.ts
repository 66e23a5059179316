/*
 * Tests the choice of the language, the comparison with the curriculum and the order of the
 * lessons. All cases start from the Vietnamese pack that the module builds, and change copies of
 * it, so the shared pack stays intact for the other tests.
 */
import { curriculum, curriculumForLanguage } from './curriculum';
import type { BlockLesson, LessonBlocksPack, QuizBlock } from './lessonBlocks';
import { assertPackMatchesCurriculum, lessonBlocksForLanguage, orderedLessons } from './lessonPacks';

const pack = lessonBlocksForLanguage('vi');
const [first, second, ...rest] = pack.lessons as [BlockLesson, BlockLesson, ...BlockLesson[]];
const packOf = (lessons: BlockLesson[]): LessonBlocksPack => ({ ...pack, lessons });
const quizOf = (lesson: BlockLesson) =>
  lesson.blocks.filter((block): block is QuizBlock => block.type === 'quiz');

test.each(['en', 'en-US', 'EN_gb'])('shows English lessons for the language "%s"', (tag) => {
  expect(lessonBlocksForLanguage(tag).locale).toBe('en');
  expect(curriculumForLanguage(tag).locale).toBe('en-US');
});

// The tag "eng" begins with "en" but isn't English here, so comparing only the first letters would
// be wrong.
test.each(['vi', 'vi-VN', 'eng', 'fr', ''])('shows Vietnamese lessons for the language "%s"', (tag) => {
  expect(lessonBlocksForLanguage(tag)).toBe(pack);
  expect(curriculumForLanguage(tag)).toBe(curriculum);
});

// Swapping keeps the number of lessons, so the error comes from the first position and names the
// lesson that was found there. In the last two cases the other blocks are removed too, which
// doesn't matter because only questions are compared.
test.each<[string, string, BlockLesson[]]>([
  ['a lesson is missing', 'Lesson blocks do not match the curriculum', [first, ...rest]],
  ['two lessons are swapped', `Lesson ${second.lessonId} changed identity`, [second, first, ...rest]],
  [
    'a version differs',
    `Lesson ${first.lessonId} changed identity`,
    [{ ...first, version: 2 }, second, ...rest],
  ],
  [
    'a question is missing',
    `Lesson ${first.lessonId} changed its answer key`,
    [{ ...first, blocks: quizOf(first).slice(1) }, second, ...rest],
  ],
  [
    'a correct answer differs',
    `Lesson ${first.lessonId} changed its answer key`,
    [{ ...first, blocks: quizOf(first).map((block) => ({ ...block, correctIndex: 0 })) }, second, ...rest],
  ],
])('rejects lessons that differ from the lesson plan: %s', (_, message, lessons) => {
  expect(() => assertPackMatchesCurriculum(packOf(lessons), curriculum)).toThrow(new Error(message));
});

test('accepts the questions of a lesson in any order', () => {
  // `reverse` changes its array in place, but `quizOf` returns a new one, so the lesson keeps its
  // order.
  const reordered = packOf([{ ...first, blocks: quizOf(first).reverse() }, second, ...rest]);
  expect(assertPackMatchesCurriculum(reordered, curriculum)).toBe(reordered);
});

test('sorts the lessons by stage', () => {
  const stage = (order: number, ...lessonIds: string[]) => ({
    stageId: `${order}`,
    order,
    title: '',
    summary: '',
    lessonIds,
  });
  // The stages are listed in the wrong order and contain an id without a lesson, which must be
  // left out of the result.
  const stages = [stage(2, first.lessonId, 'unknown'), stage(1, second.lessonId)];
  expect(orderedLessons({ ...pack, stages })).toEqual([second, first]);
  expect(orderedLessons({ ...pack, stages: [] })).toBe(pack.lessons);
});

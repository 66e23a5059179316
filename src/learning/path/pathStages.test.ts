/*
 * Checks the duration and kind of a lesson, and how lessons are grouped and numbered by stage. The
 * lessons are minimal stubs, and the grouping result is flattened into short strings so that
 * number and end flags can be compared in one go.
 */
import type { BlockLesson, BlockStage, LessonBlock } from '../lessonBlocks';
import { lessonKindKey, lessonMinutes } from './lessonLength';
import { buildPathStages } from './pathStages';

const aLesson = (lessonId: string, blocks = 1) =>
  ({ lessonId, blocks: Array(blocks).fill({ type: 'card' }) }) as unknown as BlockLesson;

// At 15 seconds a block, 10 blocks take 2.5 minutes and round up to 3, 13 take 3.25 and stay at 3,
// and 14 take 3.5 and give 4. One block would round to 0, but the minimum is 2.
test.each([
  [1, 2],
  [8, 2],
  [10, 3],
  [13, 3],
  [14, 4],
])('calculates the duration of a lesson: %i blocks → %i minutes', (blocks, minutes) => {
  expect(lessonMinutes(aLesson('a', blocks))).toBe(minutes);
});

test('a lesson with a guessing question is a practice lesson', () => {
  const lesson = aLesson('a');
  expect(lessonKindKey(lesson)).toBe('lessonKindBasic');
  const estimate = { type: 'estimate' } as LessonBlock;
  expect(lessonKindKey({ ...lesson, blocks: [...lesson.blocks, estimate] })).toBe('lessonKindPractice');
});

test('groups the lessons by stage', () => {
  const lessons = ['a', 'b', 'c'].map((id) => aLesson(id));
  const aStage = (order: number, ...lessonIds: string[]) =>
    ({ stageId: `stage-${order}`, order, title: `Stage ${order}`, lessonIds }) as BlockStage;
  const rows = (stages: BlockStage[]) =>
    buildPathStages(stages, lessons).map(({ stageId, lessons }) => [
      stageId,
      ...lessons.map(
        ({ number, isLastInStage, isOverallLast }) =>
          `${number}${isLastInStage ? ' end' : ''}${isOverallLast ? ' of all' : ''}`,
      ),
    ]);
  // The stages are passed in reverse to prove the sorting. No lesson has the id 'gone', so stage 3
  // disappears and the last lesson of stage 2 becomes the overall last.
  expect(rows([aStage(3, 'gone'), aStage(2, 'c'), aStage(1, 'a', 'b')])).toEqual([
    ['stage-1', '1', '2 end'],
    ['stage-2', '3 end of all'],
  ]);
  expect(rows([])).toEqual([['all', '1', '2', '3 end of all']]);
});

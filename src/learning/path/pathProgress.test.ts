/*
 * Checks which lesson a learner is offered and where a half-finished one resumes, using the lesson
 * packs for Vietnamese and English. The first test feeds completed ids and one draft to
 * getPathProgress and compares the states of the first two lessons. The second turns a draft's
 * answers into a block index and compares the id of the block found there.
 */
import { lessonBlocksForLanguage, orderedLessons } from '../lessonPacks';
import { getPathProgress, getSavedAnswersAndPosition } from './pathProgress';

const lessons = orderedLessons(lessonBlocksForLanguage('vi'));
const english = orderedLessons(lessonBlocksForLanguage('en'));
const [first, second] = lessons;
/**
 * The version is fixed at 1, and getSavedAnswersAndPosition drops answers whose version differs
 * from the lesson's, so the resume test needs lessons at version 1.
 */
const aDraft = ({ lessonId }: { lessonId: string }, ...answers: (number | null)[]) => ({
  lessonId,
  version: 1,
  answers,
});

// A draft counts as started once one answer is not null, so the answer 0 is enough. A draft for a
// lesson that is already completed changes nothing.
test.each([
  ['no progress', [], null, 'current locked', first],
  ['no answers yet', [], aDraft(first!, null, null, null), 'current locked', first],
  ['a started lesson', [], aDraft(first!, 0, null, null), 'inProgress locked', first],
  ['one completed lesson', [first!.lessonId], null, 'done current', second],
  ['a repeated lesson', [first!.lessonId], aDraft(first!, 0, null, null), 'done current', second],
  ['all lessons completed', lessons.map(({ lessonId }) => lessonId), null, 'done done', null],
])("selects today's lesson: %s", (_, completed, draft, states, todayLesson) => {
  const pathProgress = getPathProgress(lessons, new Set(completed), draft);
  expect([first!, second!].map(({ lessonId }) => pathProgress.states.get(lessonId)).join(' ')).toBe(states);
  expect(pathProgress.todayLesson).toBe(todayLesson);
});

test('continues a lesson after the last answered question', () => {
  // Lesson 01 has fewer cards in English.
  const inVietnamese = lessons.find(({ lessonId }) => lessonId.endsWith('01'))!;
  const inEnglish = english.find(({ lessonId }) => lessonId.endsWith('01'))!;
  // Guards the premise: the block counts differ, so equal block ids below cannot come from a
  // shared fixed index.
  expect(inEnglish.blocks.length).toBeLessThan(inVietnamese.blocks.length);
  for (const lesson of [inVietnamese, inEnglish]) {
    const resumeBlockId = (...answers: (number | null)[]) =>
      lesson.blocks[getSavedAnswersAndPosition(lesson, aDraft(lesson, ...answers)).blockIndex]?.id;
    expect(resumeBlockId(null, null, null)).toBe('01-objective');
    expect(resumeBlockId(0, null, null)).toBe('01-quiz-2');
    expect(resumeBlockId(0, 1, 2)).toBe('01-summary');
  }
  // A draft that belongs to another lesson is ignored, so reading starts at block 0.
  expect(getSavedAnswersAndPosition(first!, aDraft(second!, 0, 1, 2))).toEqual({
    answers: {},
    blockIndex: 0,
  });
});

import { lessonBlocksForLanguage, orderedLessons } from '../lessonPacks';
import { resume, standingOf } from './pathProgress';

const lessons = orderedLessons(lessonBlocksForLanguage('vi'));
const english = orderedLessons(lessonBlocksForLanguage('en'));
const [first, second] = lessons;
const draftOf = ({ lessonId }: { lessonId: string }, ...answers: (number | null)[]) => ({
  lessonId,
  version: 1,
  answers,
});

test.each([
  ['a newcomer', [], null, 'current locked', first],
  ['a draft without an answer', [], draftOf(first!, null, null, null), 'current locked', first],
  ['half-way, with the first choice', [], draftOf(first!, 0, null, null), 'inProgress locked', first],
  ['one done', [first!.lessonId], null, 'done current', second],
  ['a replay half-way', [first!.lessonId], draftOf(first!, 0, null, null), 'done current', second],
  ['all done', lessons.map(({ lessonId }) => lessonId), null, 'done done', null],
])('%s', (_, completed, draft, states, today) => {
  const standing = standingOf(lessons, new Set(completed), draft);
  expect([first!, second!].map(({ lessonId }) => standing.states.get(lessonId)).join(' ')).toBe(states);
  expect(standing.today).toBe(today);
});

test('goes on behind the last answer, in either language', () => {
  // This lesson has a card less in English.
  const inVietnamese = lessons.find(({ lessonId }) => lessonId.endsWith('01'))!;
  const inEnglish = english.find(({ lessonId }) => lessonId.endsWith('01'))!;
  expect(inEnglish.blocks.length).toBeLessThan(inVietnamese.blocks.length);
  for (const lesson of [inVietnamese, inEnglish]) {
    const next = (...answers: (number | null)[]) =>
      lesson.blocks[resume(lesson, draftOf(lesson, ...answers)).index]?.id;
    expect(next(null, null, null)).toBe('01-objective');
    expect(next(0, null, null)).toBe('01-quiz-2');
    expect(next(0, 1, 2)).toBe('01-summary');
  }
  expect(resume(first!, draftOf(second!, 0, 1, 2))).toEqual({ answers: {}, index: 0 });
});

import { curriculum, curriculumForLanguage } from '../curriculum';
import type { LessonBlock } from '../lessonBlocks';
import { lessonBlocksForLanguage, orderedLessons } from '../lessonPacks';

// What is written here binds: the learner's progress, the milestones and the editors' review go by it.

const english = curriculumForLanguage('en');
const pack = lessonBlocksForLanguage('vi');
const englishPack = lessonBlocksForLanguage('en');
const questions = curriculum.lessons.flatMap((lesson) => lesson.questions);
const count = <T>(values: T[]) => {
  const counts = new Map<T, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return Object.fromEntries(counts);
};

test('thirty lessons stand in path order', () => {
  const path = '13 01 02 14 03 15 04 16 06 05 17 07 08 18 09 10 19 20 11 21 23 12 25 26 27 24 28 29 22 30';
  const ids = path.split(' ').map((number) => `tandry.vi.financial.v1.${number}`);
  for (const { lessons } of [curriculum, english, pack, englishPack]) {
    expect(lessons.map((lesson) => lesson.lessonId)).toEqual(ids);
  }
  expect(orderedLessons(pack)).toEqual(pack.lessons);
});

test('the chapters and fields of knowledge are as the editors planned them', () => {
  expect(count(curriculum.lessons.map((lesson) => lesson.chapterId.slice(-2)))).toEqual({
    '01': 2,
    '02': 2,
    '03': 2,
    '04': 2,
    '05': 2,
    '06': 2,
    '07': 3,
    '08': 2,
    '09': 1,
    '10': 2,
    '11': 1,
    '12': 2,
    '13': 3,
    '14': 4,
  });
  expect(new Set(curriculum.lessons.map((lesson) => lesson.competencyId)).size).toBe(30);
  expect(count(curriculum.lessons.map((lesson) => lesson.competencyId.split('.')[0]))).toEqual({
    saving: 4,
    borrowing: 4,
    planning: 3,
    safety: 3,
    investing: 3,
    cashflow: 2,
    budgeting: 2,
    resilience: 2,
    forecast: 2,
    income: 1,
    goals: 1,
    tax: 1,
    protection: 1,
    consumer: 1,
  });
});

test('ninety questions, and no place is a safe guess', () => {
  expect(count(questions.map((question) => question.correctIndex))).toEqual({ 0: 28, 1: 34, 2: 28 });
  for (const lesson of curriculum.lessons) {
    expect(new Set(lesson.questions.map((question) => question.correctIndex)).size).toBeGreaterThan(1);
  }
});

test('every sum is right, with no remainder on the way', () => {
  const sums = curriculum.lessons.flatMap((lesson) => lesson.workedExample.arithmeticChecks);
  expect(sums).toHaveLength(179);
  for (const { expression, expected } of sums) {
    expect(expression).toMatch(/^[\d+\-*/() ]+$/);
    // Whole-number division drops a remainder, so both ways agree only when there is none.
    const reckon = (sum: string) => Function(`return ${sum}`)();
    expect([expression, reckon(expression)]).toEqual([expression, expected]);
    expect([expression, reckon(expression.replace(/\d+/g, '$&n'))]).toEqual([expression, BigInt(expected)]);
  }
});

test('every source serves a lesson, and every dated figure stands in one of them', () => {
  const registry = new Map(curriculum.sourceRegistry?.map(({ id, url }) => [id, url]));
  const links = curriculum.lessons.flatMap((lesson) => lesson.sources);
  expect(registry.size).toBe(26);
  expect(links).toHaveLength(68);
  expect(new Set(links)).toEqual(new Set(registry.values()));

  const cited = curriculum.lessons.filter((lesson) => lesson.citedFigures);
  expect(
    cited
      .map((lesson) => lesson.lessonId.slice(-2))
      .sort()
      .join(' '),
  ).toBe('13 18 19 21 22 23 24 25');
  expect(cited.flatMap((lesson) => lesson.citedFigures)).toHaveLength(12);
  for (const { sources, citedFigures } of cited) {
    for (const { sourceId } of citedFigures ?? []) expect(sources).toContain(registry.get(sourceId));
  }
  for (const { sources } of curriculum.lessons) expect(new Set(sources).size).toBe(sources.length);
});

test('the Vietnamese pack has its blocks', () => {
  const blocks = pack.lessons.flatMap((lesson): LessonBlock[] => lesson.blocks);
  expect(count(blocks.map((block) => block.type))).toEqual({ card: 266, estimate: 26, myth: 30, quiz: 90 });
});

test.each([
  ['Vietnamese', curriculum, pack],
  ['English', english, englishPack],
])('each %s lesson has its form', (_, { lessons }, { lessons: played }) => {
  for (const [index, { body, studySupport, questions: quiz }] of lessons.entries()) {
    const { lessonId, blocks } = played[index]!;
    expect([lessonId, body.split('\n\n').length]).toEqual([lessonId, 4]);
    expect([3, 4]).toContain(studySupport.solutionSteps.length);
    const concepts = blocks.filter((block) => block.type === 'card' && block.kind === 'concept');
    expect(concepts.length).toBeGreaterThanOrEqual(5);
    expect(concepts.length).toBeLessThanOrEqual(10);
    // Only a space that no line breaks at stands inside an amount.
    expect(JSON.stringify(blocks)).not.toMatch(/\d (đồng|triệu|million)/);
    // The player puts a full stop behind the right answer.
    for (const { choices, correctIndex } of quiz) expect(choices[correctIndex]!.text).not.toMatch(/[.?!]$/);
  }
});

test('an amount to guess is the same in both languages', () => {
  const amounts = ({ lessons }: typeof pack) =>
    lessons.map(({ blocks }) => {
      const estimate = blocks.find((block) => block.type === 'estimate');
      return estimate && [estimate.min, estimate.max, estimate.step, estimate.answer];
    });
  expect(amounts(englishPack)).toEqual(amounts(pack));
});

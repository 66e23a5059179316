/*
 * Compares the built curriculum and the block packs of both languages with fixed expectations:
 * ids, order, counts, arithmetic, sources and text structure. The data is built once when the
 * module loads, and the tests only read it. Many expected values are exact totals, so a deliberate
 * change to a lesson usually needs a new number here too. Some checks run on the Vietnamese
 * version only, and others compare the two languages.
 */
import { curriculum, curriculumForLanguage } from '../curriculum';
import type { LessonBlock } from '../lessonBlocks';
import { lessonBlocksForLanguage, orderedLessons } from '../lessonPacks';

// These tests fail if lessons change by accident, because saved progress depends on them.

const english = curriculumForLanguage('en');
const pack = lessonBlocksForLanguage('vi');
const englishPack = lessonBlocksForLanguage('en');
const questions = curriculum.lessons.flatMap((lesson) => lesson.questions);
/**
 * `Object.fromEntries` turns number keys into property names, so counts of 0, 1 and 2 can be
 * compared with a literal such as `{ 0: 28 }`. The order of the keys does not matter to `toEqual`.
 */
const countValues = <T>(values: T[]) => {
  const counts = new Map<T, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return Object.fromEntries(counts);
};

test('there are thirty lessons in the correct order', () => {
  // The two-digit lesson numbers in learning order, which is not numeric order. The sequence has
  // to match the stages in `path.ts` when they are read from first to last.
  const path = '13 01 02 14 03 15 04 16 06 05 17 07 08 18 09 10 19 20 11 21 23 12 25 26 27 24 28 29 22 30';
  const ids = path.split(' ').map((number) => `tandry.vi.financial.v1.${number}`);
  // Both languages must give the same ids, including the "vi" part, so a lesson keeps its id when
  // the language changes.
  for (const { lessons } of [curriculum, english, pack, englishPack]) {
    expect(lessons.map((lesson) => lesson.lessonId)).toEqual(ids);
  }
  // Sorting the pack must change nothing, because its lessons are already stored in learning
  // order.
  expect(orderedLessons(pack)).toEqual(pack.lessons);
});

test('the lessons have the correct chapters', () => {
  // The key is the last two characters of the chapter id. The counts add up to 30, so a lesson
  // that moves to another chapter changes two of them.
  expect(countValues(curriculum.lessons.map((lesson) => lesson.chapterId.slice(-2)))).toEqual({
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
  // Thirty different ids for thirty lessons: no two lessons may share a competency. The next check
  // groups them by the part before the first dot.
  expect(new Set(curriculum.lessons.map((lesson) => lesson.competencyId)).size).toBe(30);
  expect(countValues(curriculum.lessons.map((lesson) => lesson.competencyId.split('.')[0]))).toEqual({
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

test('the correct answer is not always at the same position', () => {
  // The counts add up to 90, three questions for each of the thirty lessons. Moving one correct
  // answer changes two counts.
  expect(countValues(questions.map((question) => question.correctIndex))).toEqual({ 0: 28, 1: 34, 2: 28 });
  // Within a lesson, the three correct answers must use at least two positions, so choosing the
  // same position each time cannot answer all of them.
  for (const lesson of curriculum.lessons) {
    expect(new Set(lesson.questions.map((question) => question.correctIndex)).size).toBeGreaterThan(1);
  }
});

test('all calculations in the lessons are correct', () => {
  const equations = curriculum.lessons.flatMap((lesson) => lesson.workedExample.arithmeticChecks);
  expect(equations).toHaveLength(179);
  for (const { expression, expected } of equations) {
    // The next lines run the expression as code, so it may contain only digits, spaces, brackets
    // and the four operators. If this check fails, the test stops before running it. Decimal
    // points are not allowed either, because the whole-number calculation could not read them.
    expect(expression).toMatch(/^[\d+\-*/() ]+$/);
    // Calculates each equation with normal numbers and with whole numbers. Both results must be equal.
    const calculate = (equation: string) => Function(`return ${equation}`)();
    // The expression is part of the compared value so that a failure shows which equation is
    // wrong.
    expect([expression, calculate(expression)]).toEqual([expression, expected]);
    // Adds "n" to each number, so "12 * 250000" becomes "12n * 250000n". BigInt division drops the
    // remainder, which reveals a division that does not come out whole: "10 / 4 * 2" is 5 with
    // normal numbers but 4 here.
    expect([expression, calculate(expression.replace(/\d+/g, '$&n'))]).toEqual([
      expression,
      BigInt(expected),
    ]);
  }
});

test('the lessons use all listed sources', () => {
  // Maps each source id to its address, because lessons list addresses while cited figures name
  // ids. Without a registry the map is empty, and the size check fails.
  const registry = new Map(curriculum.sourceRegistry?.map(({ id, url }) => [id, url]));
  const links = curriculum.lessons.flatMap((lesson) => lesson.sources);
  expect(registry.size).toBe(26);
  expect(links).toHaveLength(68);
  // Comparing sets works in both directions: a lesson cannot link to an unlisted page, and a
  // listed page must be used by at least one lesson. The 68 links include pages that several
  // lessons share.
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
    // A lesson that cites a figure must also list the page of that figure among its own sources.
    // An unknown id gives undefined, which the list does not contain.
    for (const { sourceId } of citedFigures ?? []) expect(sources).toContain(registry.get(sourceId));
  }
  // Pages may be repeated between lessons but not within one.
  for (const { sources } of curriculum.lessons) expect(new Set(sources).size).toBe(sources.length);
});

test('the Vietnamese lessons have the correct length', () => {
  const blocks = pack.lessons.flatMap((lesson): LessonBlock[] => lesson.blocks);
  // Of the 266 cards, 30 are objectives and 30 are summaries, which leaves 206 concept cards. Four
  // lessons have no guessing question, hence 26 estimates.
  expect(countValues(blocks.map((block) => block.type))).toEqual({
    card: 266,
    estimate: 26,
    myth: 30,
    quiz: 90,
  });
});

test.each([
  ['Vietnamese', curriculum, pack],
  ['English', english, englishPack],
])('all %s lessons have the correct structure', (_, { lessons }, { lessons: blockLessons }) => {
  // Curriculum lessons and block lessons are paired by position, which relies on the order checked
  // in the first test.
  for (const [index, { body, studySupport, questions: quiz }] of lessons.entries()) {
    const { lessonId, blocks } = blockLessons[index]!;
    // `lessonId` is on both sides only to name the lesson in a failure message. The check itself
    // is that the body has four paragraphs.
    expect([lessonId, body.split('\n\n').length]).toEqual([lessonId, 4]);
    expect([3, 4]).toContain(studySupport.solutionSteps.length);
    // Objective and summary cards are left out, so the limits of 5 and 10 apply to the cards made
    // from the lesson body.
    const concepts = blocks.filter((block) => block.type === 'card' && block.kind === 'concept');
    expect(concepts.length).toBeGreaterThanOrEqual(5);
    expect(concepts.length).toBeLessThanOrEqual(10);
    // Without non-breaking spaces, a line could break between a number and its unit.
    expect(JSON.stringify(blocks)).not.toMatch(/\d (đồng|triệu|million)/);
    // Correct answers must not end with a full stop, because the lesson player adds one.
    for (const { choices, correctIndex } of quiz) expect(choices[correctIndex]!.text).not.toMatch(/[.?!]$/);
  }
});

test('both languages use the same amounts in guessing questions', () => {
  const amounts = ({ lessons }: typeof pack) =>
    lessons.map(({ blocks }) => {
      // Lessons without a guessing question give undefined, so the languages must also agree on
      // which lessons have one.
      const estimate = blocks.find((block) => block.type === 'estimate');
      return estimate && [estimate.min, estimate.max, estimate.step, estimate.answer];
    });
  expect(amounts(englishPack)).toEqual(amounts(pack));
});

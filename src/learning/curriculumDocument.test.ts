import { type Curriculum, validateCurriculum } from './curriculumDocument';

const choice = { text: 'Yes', explanation: 'Because.' };
const question = { prompt: 'Really?', choices: [choice, choice], correctIndex: 1 };

const lesson = (lessonId: unknown, changes: object = {}) => ({
  lessonId,
  version: 1,
  title: 'Title',
  objective: 'Objective',
  body: 'Body',
  questions: [question, question],
  optionalAction: { requiresSpending: false, maySkip: true },
  sources: ['https://example.org/page'],
  stageId: 'first',
  ...changes,
});
const stage = (changes: object = {}) => ({
  stageId: 'first',
  order: 1,
  title: 'Stage',
  lessonIds: ['a', 'b'],
  ...changes,
});
const document = (changes: object = {}) => ({
  schemaVersion: 1,
  publicationGate: { publishable: false },
  stages: [stage()],
  sourceRegistry: [{ id: 'known' }],
  lessons: [lesson('a'), lesson('b')],
  ...changes,
});
const withLesson = (changes: object) => document({ lessons: [lesson('a', changes), lesson('b')] });
const figure = { claim: 'It is so.', sourceId: 'known', asOf: '2026-01-01' };

test.each<[string, unknown]>([
  [
    'stages with a negative order',
    document({
      stages: [
        stage({ order: 5, lessonIds: ['a'] }),
        stage({ stageId: 'second', order: -2, lessonIds: ['b'] }),
      ],
    }),
  ],
  [
    'no stages',
    document({
      stages: undefined,
      lessons: [lesson('a', { stageId: undefined })],
    }),
  ],
  [
    'a lesson that is missing in its stage',
    document({
      stages: [stage({ lessonIds: ['a', 'b'] }), stage({ stageId: 'second', lessonIds: ['c'] })],
      lessons: [lesson('a', { stageId: 'second' }), lesson('b'), lesson('c')],
    }),
  ],
  ["a date that doesn't exist", withLesson({ citedFigures: [{ ...figure, asOf: '2026-13-45' }] })],
  [
    'only reviewed lessons',
    document({
      publicationGate: { publishable: true },
      lessons: ['a', 'b'].map((id) =>
        lesson(id, { independentReviewedAt: '2026-12-01', status: 'published' }),
      ),
    }),
  ],
])('accepts a lesson plan with %s', (_, candidate) => {
  expect(validateCurriculum(candidate)).toBe(candidate);
});

test.each<[string, string, unknown]>([
  ['Missing curriculum', 'null', null],
  ['Missing curriculum', 'a string', 'curriculum'],
  ['Invalid curriculum', 'a schema version that is a string', document({ schemaVersion: '1' })],
  ['Invalid curriculum', 'no publication gate', document({ publicationGate: undefined })],
  ['Invalid curriculum', 'no lessons', document({ lessons: [] })],
  ['Invalid stages', 'an empty list of stages', document({ stages: [] })],
  ['Invalid stages', 'null instead of stages', document({ stages: null })],
  ['Invalid stage', 'a fractional order', document({ stages: [stage({ order: 1.5 })] })],
  ['Invalid stage', 'a stage without lessons', document({ stages: [stage({ lessonIds: [] })] })],
  [
    'Invalid stage',
    'a repeated stage',
    document({
      stages: [stage({ lessonIds: ['a'] }), stage({ lessonIds: ['b'] })],
    }),
  ],
  [
    'Invalid stage lesson',
    'a lesson listed twice',
    document({ stages: [stage({ lessonIds: ['a', 'b', 'a'] })] }),
  ],
  ['Invalid stage lesson', 'an unknown lesson', document({ stages: [stage({ lessonIds: ['a', 'z'] })] })],
  [
    'Every lesson must belong to one stage',
    'a lesson in no stage',
    document({ stages: [stage({ lessonIds: ['a'] })] }),
  ],
  [
    'Every lesson must belong to one stage',
    'a lesson without id',
    document({ lessons: [lesson('a'), lesson('b'), null] }),
  ],
  ['Invalid lesson', 'a repeated lesson', document({ lessons: [lesson('a'), lesson('b'), lesson('b')] })],
  ['Invalid lesson', 'a version that is a string', withLesson({ version: '1' })],
  ['Invalid lesson', 'version 0', withLesson({ version: 0 })],
  ['Invalid lesson stage', 'an unknown stage', withLesson({ stageId: 'other' })],
  ['Invalid lesson stage', 'a stage id in a curriculum without stages', document({ stages: undefined })],
  ['Invalid cited figures', 'an empty list of cited figures', withLesson({ citedFigures: [] })],
  [
    'Cited figure needs a registered source and date',
    'an unknown source',
    withLesson({
      citedFigures: [{ ...figure, sourceId: 'unknown' }],
    }),
  ],
  [
    'Cited figure needs a registered source and date',
    'a date without leading zeros',
    withLesson({
      citedFigures: [{ ...figure, asOf: '2026-1-1' }],
    }),
  ],
  ['Missing lesson sources', 'no source', withLesson({ sources: [] })],
  ['Missing lesson sources', 'a link without encryption', withLesson({ sources: ['http://example.org'] })],
  ['Missing lesson sources', 'a link without a protocol', withLesson({ sources: ['example.org/page'] })],
  ['Missing quiz', 'only one question', withLesson({ questions: [question] })],
  [
    'Invalid question',
    'a correct index outside the choices',
    withLesson({
      questions: [question, { ...question, correctIndex: 2 }],
    }),
  ],
  [
    'Invalid question',
    'a choice without explanation',
    withLesson({
      questions: [question, { ...question, choices: [choice, { text: 'No', explanation: '' }] }],
    }),
  ],
  [
    'Learning must not require spending',
    'a task that costs money',
    withLesson({
      optionalAction: { requiresSpending: true, maySkip: true },
    }),
  ],
  ['Learning must not require spending', 'no task', withLesson({ optionalAction: undefined })],
  [
    'Unreviewed lessons cannot be published',
    'an unreviewed lesson',
    document({
      publicationGate: { publishable: true },
      lessons: [lesson('a', { status: 'published', independentReviewedAt: null }), lesson('b')],
    }),
  ],
])('rejects an invalid lesson plan with the error "%s": %s', (message, _, candidate) => {
  expect(() => validateCurriculum(candidate)).toThrow(new Error(message));
});

test('shows only the first error of an invalid lesson', () => {
  const candidate = document({
    lessons: [lesson('a', { sources: [], questions: [] }), lesson('b', { title: '' })],
  }) as unknown as Curriculum;
  expect(() => validateCurriculum(candidate)).toThrow('Missing lesson sources');
});

/*
 * Tests the lesson parser and the word count. Small builders return valid blocks, lessons and
 * packs, and their last argument or `changes` replaces single fields, so a test case shows only
 * what is special about it. The builders omit fields that the parser doesn't check, such as the
 * stage id of a lesson.
 */
import { countWords, parseLessonBlocksPack } from './lessonBlocks';

const words = (count: number) => Array(count).fill('từ').join(' ');
/**
 * The changes are spread last, so `{ text: undefined }` takes away the default text.
 */
const card = (changes: object = {}) => ({
  type: 'card',
  id: 'card',
  kind: 'concept',
  text: 'Text',
  ...changes,
});
const choices = [
  { text: 'Yes', explanation: 'Because.' },
  { text: 'No', explanation: 'Why not.' },
];
/**
 * The id is derived from the question index. A case that repeats an index must therefore set
 * another id, or the check for repeated block ids would fail first.
 */
const quiz = (questionIndex: number, changes: object = {}) => ({
  type: 'quiz',
  id: `quiz-${questionIndex}`,
  questionIndex,
  prompt: '?',
  choices,
  correctIndex: 1,
  ...changes,
});
/**
 * Valid because 40 and 100 can both be reached from 0 in steps of 20. With a step of 30, the
 * maximum leaves a remainder of 10, and so does an answer of 50 with a step of 20.
 */
const estimate = (changes: object = {}) => ({
  type: 'estimate',
  id: 'estimate',
  prompt: '?',
  min: 0,
  max: 100,
  step: 20,
  answer: 40,
  unit: 'VND',
  explanation: 'So.',
  ...changes,
});
const lesson = (blocks: unknown[], changes: object = {}) => ({
  lessonId: 'a',
  version: 1,
  title: 'Title',
  objective: 'Objective',
  blocks,
  sources: [],
  ...changes,
});
const pack = (lessons: unknown, changes: object = {}) => ({
  schemaVersion: 2,
  locale: 'vi',
  stages: [],
  lessons,
  ...changes,
});
const withBlocks = (...blocks: unknown[]) => pack([lesson(blocks)]);

test('accepts valid lessons', () => {
  // The first card has 40 + 19 + 1 = 60 words, exactly the limit. The questions come in the order
  // 2, 0, 1, and lesson b belongs to no stage; both are allowed.
  const candidate = pack(
    [
      lesson([card({ text: words(40), points: [words(19), 'từ'] }), quiz(2), quiz(0), quiz(1), estimate()]),
      lesson([card()], { lessonId: 'b' }),
    ],
    { stages: [{ stageId: 'first', lessonIds: ['a'] }], note: 'kept' },
  );
  // `toBe` compares identity: the parser must return the same object, including the unknown field
  // `note`.
  expect(parseLessonBlocksPack(candidate)).toBe(candidate);
});

// Each row holds the error message, the name of the case and the document. Rows with two errors at
// once also fix the order of the checks: the block id comes before the type, and the card kind
// before the text.
test.each<[string, string, unknown]>([
  ['Invalid lesson blocks pack', 'null', null],
  [
    'Invalid lesson blocks pack',
    'a schema version that is a string',
    pack([lesson([card()])], { schemaVersion: '2' }),
  ],
  ['Invalid lesson blocks pack', 'no lessons', pack([])],
  ['Invalid block lesson', 'a repeated lesson', pack([lesson([card()]), lesson([card()])])],
  ['Invalid block lesson', 'a fractional version', pack([lesson([card()], { version: 1.5 })])],
  ['Invalid block lesson', 'a lesson that is null', pack([null])],
  ['Invalid block id', 'a blank id, even if the type is unknown too', withBlocks({ type: 'song', id: ' ' })],
  ['Invalid block id', 'a repeated block', withBlocks(card(), card())],
  ['Unknown block type', 'an unknown type', withBlocks({ type: 'song', id: 'x' })],
  [
    'Invalid card kind',
    'an unknown kind, even if the text is empty too',
    withBlocks(card({ kind: 'joke', text: '' })),
  ],
  ['Invalid card points', 'an empty list of points', withBlocks(card({ points: [] }))],
  ['Invalid card text', 'a blank text', withBlocks(card({ text: '  ' }))],
  ['Empty card', 'neither text nor points', withBlocks(card({ text: undefined }))],
  [
    'Card card is too long',
    '61 words in text and points together',
    withBlocks(card({ text: words(31), points: [words(30)] })),
  ],
  [
    'Invalid myth block',
    'an answer other than myth or fact',
    withBlocks({
      type: 'myth',
      id: 'm',
      statement: 'So.',
      answer: 'maybe',
      explanation: 'No.',
    }),
  ],
  ['Invalid quiz block', 'a repeated question', withBlocks(quiz(0), quiz(0, { id: 'other' }))],
  ['Invalid quiz block', 'a correct index outside the choices', withBlocks(quiz(0, { correctIndex: 2 }))],
  ['Invalid quiz block', 'a choice that is null', withBlocks(quiz(0, { choices: [...choices, null] }))],
  ['Quiz blocks must cover every question', 'a missing question', withBlocks(quiz(0), quiz(2))],
  ['Invalid estimate block', 'a maximum between two steps', withBlocks(estimate({ step: 30, answer: 30 }))],
  ['Invalid estimate block', 'an answer between two steps', withBlocks(estimate({ answer: 50 }))],
  ['Invalid estimate block', 'a unit in lower case', withBlocks(estimate({ unit: 'vnd' }))],
  ['Invalid estimate block', 'a fractional answer', withBlocks(estimate({ answer: 0.5 }))],
  [
    'Invalid block stage',
    'an unknown lesson in a stage',
    pack([lesson([card()])], {
      stages: [{ stageId: 'first', lessonIds: ['z'] }],
    }),
  ],
])('rejects an invalid lesson with the error "%s": %s', (message, _, candidate) => {
  // With an Error object, the whole message must be equal. A plain string would also match a part
  // of it.
  expect(() => parseLessonBlocksPack(candidate)).toThrow(new Error(message));
});

test('counts the words of a text', () => {
  expect(countWords(' a  b\t\nc ')).toBe(3);
  // A no-break space is white space for `trim`, so this text is blank.
  expect(countWords(' \u00a0 ')).toBe(0);
});

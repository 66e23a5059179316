/*
 * Defines the format of the lessons and checks an unknown document against it. The parser works
 * from the outside to the inside: first the pack, then each lesson with its blocks. The stages
 * come last, because they refer to lesson ids that are collected on the way. The first broken rule
 * throws an error, so later ones aren't reported.
 */
import { assertValid, type Fields, getFields, isNonEmptyList } from '@/src/ledger/documentChecks';

/** The lessons of one language. Each lesson consists of blocks, such as a text or a question. */
export interface LessonBlocksPack {
  schemaVersion: 2;
  locale: string;
  sourceCurriculumId: string;
  sourceEditorialRevision: number;
  stages: BlockStage[];
  lessons: BlockLesson[];
}

export interface BlockStage {
  stageId: string;
  /**
   * Stages are shown by ascending `order`, whatever their position in the list. For example, 2 and
   * 1 become 1 and 2.
   */
  order: number;
  title: string;
  summary: string;
  lessonIds: string[];
}

export interface BlockLesson {
  lessonId: string;
  version: number;
  stageId: string;
  title: string;
  objective: string;
  blocks: LessonBlock[];
  optionalAction: string;
  sources: string[];
}

/**
 * The field `type` tells the blocks apart. A new block type also needs a case in `validateBlocks`,
 * which throws for types it doesn't list.
 */
export type LessonBlock = CardBlock | MythBlock | QuizBlock | EstimateBlock;

export interface CardBlock {
  type: 'card';
  id: string;
  kind: 'objective' | 'concept' | 'summary';
  /**
   * Text and points are both optional here, but `validateCard` requires at least one of them.
   */
  text?: string;
  points?: string[];
}

export interface MythBlock {
  type: 'myth';
  id: string;
  statement: string;
  answer: 'myth' | 'fact';
  explanation: string;
}

export interface QuizBlock {
  type: 'quiz';
  id: string;
  /** The index of the question in the curriculum. On the screen, the questions may have another order. */
  questionIndex: number;
  prompt: string;
  choices: { text: string; explanation: string }[];
  correctIndex: number;
}

/** A question for which the user guesses an amount in đồng. */
export interface EstimateBlock {
  type: 'estimate';
  id: string;
  prompt: string;
  min: number;
  max: number;
  step: number;
  answer: number;
  unit: 'VND';
  explanation: string;
}

/**
 * The type of `schemaVersion` repeats this number, so both must change together.
 */
export const LESSON_BLOCKS_SCHEMA_VERSION = 2;
/**
 * Applies to the text and the points of a card together. Exactly 60 words are still allowed.
 */
export const MAX_CARD_WORDS = 60;

/** Counts the words in a text. In Vietnamese, each syllable counts as a word. */
export function countWords(text: string): number {
  // The check for an empty text is needed because splitting an empty string returns one empty
  // part, which would count as 1.
  return text.trim() === '' ? 0 : text.trim().split(/\s+/).length;
}

const isNonBlankText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
/**
 * `Number.isInteger` is false for strings, null and NaN, so the comparison runs only with real
 * numbers.
 */
const isIntegerAtLeast = (minimum: number, value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= minimum;

/** Checks the lessons and returns them. Throws an error if they are invalid. */
export function parseLessonBlocksPack(document: unknown): LessonBlocksPack {
  const { schemaVersion, locale, lessons, stages } = getFields(document);
  assertValid(
    schemaVersion === LESSON_BLOCKS_SCHEMA_VERSION &&
      isNonBlankText(locale) &&
      isNonEmptyList(lessons) &&
      Array.isArray(stages),
    'Invalid lesson blocks pack',
  );

  // Serves two checks: no lesson id may be repeated, and stages may refer only to ids in this set.
  const lessonIds = new Set<unknown>();
  for (const lesson of lessons.map(getFields)) {
    const { lessonId, version, title, objective, blocks, sources } = lesson;
    assertValid(
      isNonBlankText(lessonId) &&
        !lessonIds.has(lessonId) &&
        isIntegerAtLeast(1, version) &&
        isNonBlankText(title) &&
        isNonBlankText(objective) &&
        isNonEmptyList(blocks) &&
        Array.isArray(sources),
      'Invalid block lesson',
    );
    // Must come after the check above, or each lesson would look like a repetition of itself.
    lessonIds.add(lessonId);
    // Every call starts with new sets, so block ids and question indexes must be unique only
    // within one lesson.
    validateBlocks(blocks.map(getFields));
  }

  for (const stage of stages.map(getFields)) {
    assertValid(
      isNonBlankText(stage.stageId) &&
        Array.isArray(stage.lessonIds) &&
        stage.lessonIds.every((lessonId) => lessonIds.has(lessonId)),
      'Invalid block stage',
    );
  }
  // Returns the same object, not a copy, so fields without a check are kept as they are.
  return document as LessonBlocksPack;
}

function validateBlocks(blocks: Fields[]): void {
  const blockIds = new Set<unknown>();
  const questionIndexes = new Set<unknown>();
  for (const block of blocks) {
    // Runs before the type is examined, so a block with a blank id and an unknown type is reported
    // for its id.
    assertValid(isNonBlankText(block.id) && !blockIds.has(block.id), 'Invalid block id');
    blockIds.add(block.id);
    switch (block.type) {
      case 'card':
        validateCard(block);
        break;
      case 'myth':
        assertValid(
          isNonBlankText(block.statement) &&
            isNonBlankText(block.explanation) &&
            (block.answer === 'myth' || block.answer === 'fact'),
          'Invalid myth block',
        );
        break;
      case 'quiz':
        assertValid(isValidQuiz(block) && !questionIndexes.has(block.questionIndex), 'Invalid quiz block');
        questionIndexes.add(block.questionIndex);
        break;
      case 'estimate':
        assertValid(isValidEstimate(block), 'Invalid estimate block');
        break;
      default:
        throw new Error('Unknown block type');
    }
  }
  // The question indexes must be 0, 1, 2 … without a gap.
  for (let index = 0; index < questionIndexes.size; index += 1) {
    // The indexes are distinct integers from 0 up, so any gap shows below the size of the set. For
    // example, 0 and 2 give size 2, and index 1 is missing. A lesson without questions skips the
    // loop.
    assertValid(questionIndexes.has(index), 'Quiz blocks must cover every question');
  }
}

function validateCard({ id, kind, points, text }: Fields): void {
  assertValid(kind === 'objective' || kind === 'concept' || kind === 'summary', 'Invalid card kind');
  assertValid(
    points === undefined || (isNonEmptyList(points) && points.every(isNonBlankText)),
    'Invalid card points',
  );
  assertValid(text === undefined || isNonBlankText(text), 'Invalid card text');
  assertValid(points !== undefined || text !== undefined, 'Empty card');
  // A missing text becomes an empty string, which counts as 0 words.
  const cardTexts = [text ?? '', ...((points as string[] | undefined) ?? [])] as string[];
  const wordCount = cardTexts.reduce((sum, part) => sum + countWords(part), 0);
  assertValid(wordCount <= MAX_CARD_WORDS, `Card ${id} is too long`);
}

/**
 * The order of the conditions matters: the list check must come before `length` and `map` are
 * used. For the question index, one block can prove only the lower limit; `validateBlocks` finds
 * repetitions and gaps.
 */
function isValidQuiz({ prompt, choices, correctIndex, questionIndex }: Fields): boolean {
  return (
    isNonBlankText(prompt) &&
    Array.isArray(choices) &&
    choices.length >= 2 &&
    choices
      .map(getFields)
      .every((choice) => isNonBlankText(choice.text) && isNonBlankText(choice.explanation)) &&
    isIntegerAtLeast(0, correctIndex) &&
    correctIndex < choices.length &&
    isIntegerAtLeast(0, questionIndex)
  );
}

function isValidEstimate({ prompt, explanation, unit, min, max, step, answer }: Fields): boolean {
  if (!isNonBlankText(prompt) || !isNonBlankText(explanation) || unit !== 'VND') return false;
  // The cast has no effect at run time. The values are proven to be numbers only by the first
  // condition below, which must stay in front of the comparisons.
  const [minAmount, maxAmount, stepAmount, correctAmount] = [min, max, step, answer] as [
    number,
    number,
    number,
    number,
  ];
  // The answer and the maximum must both lie a whole number of steps above the minimum. From 10 to
  // 70 in steps of 20, an answer of 50 is valid, but 40 leaves a remainder of 10. The step is
  // checked to be positive before it is used as a divisor.
  return (
    [min, max, step, answer].every(Number.isSafeInteger) &&
    stepAmount > 0 &&
    minAmount >= 0 &&
    minAmount < maxAmount &&
    minAmount <= correctAmount &&
    correctAmount <= maxAmount &&
    (correctAmount - minAmount) % stepAmount === 0 &&
    (maxAmount - minAmount) % stepAmount === 0
  );
}

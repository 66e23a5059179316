import { assertValid, type Fields, fieldsOf, isNonEmptyList } from '@/src/ledger/documentChecks';

/** The lessons of one language as they are played: block after block. */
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

export type LessonBlock = CardBlock | MythBlock | QuizBlock | EstimateBlock;

export interface CardBlock {
  type: 'card';
  id: string;
  kind: 'objective' | 'concept' | 'summary';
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
  /** Which question of the curriculum's lesson this is: answers are kept by it, not by the place on screen. */
  questionIndex: number;
  prompt: string;
  choices: { text: string; explanation: string }[];
  correctIndex: number;
}

/** A guess in whole đồng on the grid min, min + step, … max. */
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

export const LESSON_BLOCKS_SCHEMA_VERSION = 2;
export const MAX_CARD_WORDS = 60;

/** Words as white space parts them; in Vietnamese that is one for each syllable. */
export function countWords(text: string): number {
  return text.trim() === '' ? 0 : text.trim().split(/\s+/).length;
}

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
const isWholeFrom = (least: number, value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= least;

/** Gives the pack back as it came, or throws the first fault. */
export function parseLessonBlocksPack(document: unknown): LessonBlocksPack {
  const { schemaVersion, locale, lessons, stages } = fieldsOf(document);
  assertValid(
    schemaVersion === LESSON_BLOCKS_SCHEMA_VERSION &&
      isText(locale) &&
      isNonEmptyList(lessons) &&
      Array.isArray(stages),
    'Invalid lesson blocks pack',
  );

  const lessonIds = new Set<unknown>();
  for (const lesson of lessons.map(fieldsOf)) {
    const { lessonId, version, title, objective, blocks, sources } = lesson;
    assertValid(
      isText(lessonId) &&
        !lessonIds.has(lessonId) &&
        isWholeFrom(1, version) &&
        isText(title) &&
        isText(objective) &&
        isNonEmptyList(blocks) &&
        Array.isArray(sources),
      'Invalid block lesson',
    );
    lessonIds.add(lessonId);
    checkBlocks(blocks.map(fieldsOf));
  }

  for (const stage of stages.map(fieldsOf)) {
    assertValid(
      isText(stage.stageId) &&
        Array.isArray(stage.lessonIds) &&
        stage.lessonIds.every((lessonId) => lessonIds.has(lessonId)),
      'Invalid block stage',
    );
  }
  return document as LessonBlocksPack;
}

function checkBlocks(blocks: Fields[]): void {
  const ids = new Set<unknown>();
  const questions = new Set<unknown>();
  for (const block of blocks) {
    assertValid(isText(block.id) && !ids.has(block.id), 'Invalid block id');
    ids.add(block.id);
    switch (block.type) {
      case 'card':
        checkCard(block);
        break;
      case 'myth':
        assertValid(
          isText(block.statement) &&
            isText(block.explanation) &&
            (block.answer === 'myth' || block.answer === 'fact'),
          'Invalid myth block',
        );
        break;
      case 'quiz':
        assertValid(isQuiz(block) && !questions.has(block.questionIndex), 'Invalid quiz block');
        questions.add(block.questionIndex);
        break;
      case 'estimate':
        assertValid(isEstimate(block), 'Invalid estimate block');
        break;
      default:
        throw new Error('Unknown block type');
    }
  }
  // As many different indexes as questions, and none missing from the front: exactly 0, 1, 2 …
  for (let index = 0; index < questions.size; index += 1) {
    assertValid(questions.has(index), 'Quiz blocks must cover every question');
  }
}

function checkCard({ id, kind, points, text }: Fields): void {
  assertValid(kind === 'objective' || kind === 'concept' || kind === 'summary', 'Invalid card kind');
  assertValid(
    points === undefined || (isNonEmptyList(points) && points.every(isText)),
    'Invalid card points',
  );
  assertValid(text === undefined || isText(text), 'Invalid card text');
  assertValid(points !== undefined || text !== undefined, 'Empty card');
  const texts = [text ?? '', ...((points as string[] | undefined) ?? [])] as string[];
  const words = texts.reduce((sum, part) => sum + countWords(part), 0);
  assertValid(words <= MAX_CARD_WORDS, `Card ${id} is too long`);
}

function isQuiz({ prompt, choices, correctIndex, questionIndex }: Fields): boolean {
  return (
    isText(prompt) &&
    Array.isArray(choices) &&
    choices.length >= 2 &&
    choices.map(fieldsOf).every((choice) => isText(choice.text) && isText(choice.explanation)) &&
    isWholeFrom(0, correctIndex) &&
    correctIndex < choices.length &&
    isWholeFrom(0, questionIndex)
  );
}

function isEstimate({ prompt, explanation, unit, min, max, step, answer }: Fields): boolean {
  if (!isText(prompt) || !isText(explanation) || unit !== 'VND') return false;
  const [low, high, grid, right] = [min, max, step, answer] as [number, number, number, number];
  return (
    [min, max, step, answer].every(Number.isSafeInteger) &&
    grid > 0 &&
    low >= 0 &&
    low < high &&
    low <= right &&
    right <= high &&
    (right - low) % grid === 0 &&
    (high - low) % grid === 0
  );
}

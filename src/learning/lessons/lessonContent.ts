import type { SourceId } from './sources';

/** One lesson as its author writes it, with the texts in both languages. */
export interface LessonContent {
  /** Two digits that are part of the lesson's permanent id. */
  number: string;
  chapter: string;
  competency: string;
  sources: SourceId[];
  /** Numbers in the texts that can become outdated, such as tax rates. Check them before each release. */
  citedFigures?: { claim: string; sourceId: SourceId; asOf: string }[];
  /** All calculations in the texts, such as "12 * 250000 = 3000000". A test checks them. */
  equations: string[];
  /** The amount that the user guesses before reading the lesson. */
  estimate?: { answer: number; step: number };
  /** For each question, the index of the correct answer among the three choices. */
  correctIndexes: [ChoiceIndex, ChoiceIndex, ChoiceIndex];
  vi: LessonText;
  en: LessonText;
}

type ChoiceIndex = 0 | 1 | 2;

export interface LessonText {
  title: string;
  objective: string;
  /** Four paragraphs, separated by empty lines. Each line becomes a card of at most 60 words. */
  body: string;
  /** The main calculation of the lesson in one line. */
  calculation: string;
  myth: { statement: string; explanation: string };
  takeaways: [string, string, string];
  practice: { question: string; steps: string[]; explanation: string };
  quiz: [QuizText, QuizText, QuizText];
  /** A task that the user can try. It costs nothing. */
  action: string;
}

/** A question with three choices. Each choice has an explanation. */
export interface QuizText {
  question: string;
  right: [choice: string, explanation: string];
  wrong: [[choice: string, explanation: string], [choice: string, explanation: string]];
}

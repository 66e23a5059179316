import type { SourceId } from './sources';

/**
 * One lesson as its writer sees it: each text once in each language, each number once for both.
 * The curriculum and the lesson pack are made from it.
 */
export interface LessonSource {
  /** Two digits. They name the lesson for good; the place on the path is path.ts's. */
  number: string;
  chapter: string;
  competency: string;
  sources: SourceId[];
  /** Dated figures that the texts state, to be checked again before each release. */
  citedFigures?: { claim: string; sourceId: SourceId; asOf: string }[];
  /** Every sum behind the texts, as "12 * 250000 = 3000000"; a test reckons them. */
  sums: string[];
  /** The answer to `practice`, where that is an amount to guess before the lesson. */
  estimate?: { answer: number; step: number };
  /** Where the right answer of each question stands among the three. */
  rightPlaces: [Place, Place, Place];
  vi: LessonText;
  en: LessonText;
}

type Place = 0 | 1 | 2;

export interface LessonText {
  title: string;
  objective: string;
  /** Four paragraphs parted by empty lines. Each line is a card of at most 60 words. */
  body: string;
  /** The lesson's sum in one line. */
  calculation: string;
  myth: { statement: string; explanation: string };
  remember: [string, string, string];
  practice: { question: string; steps: string[]; explanation: string };
  quiz: [QuizText, QuizText, QuizText];
  /** Something to try that costs nothing. */
  action: string;
}

/** Each choice with what it answers to the learner who picks it. */
export interface QuizText {
  question: string;
  right: [choice: string, explanation: string];
  wrong: [[choice: string, explanation: string], [choice: string, explanation: string]];
}

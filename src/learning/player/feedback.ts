import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { type Translate, translator } from '@/src/i18n/translator';
import { estimateIsClose } from '../estimates';
import type { EstimateBlock, LessonBlock, MythBlock, QuizBlock } from '../lessonBlocks';

type TranslateLearning = Translate<'learning'>;

/** The message that the user sees after answering a question. */
export interface Feedback {
  tone: 'success' | 'warning' | 'info';
  title: string;
  body: string;
  /** A sentence to remember. It is shown on a separate card. */
  sentenceToRemember?: string;
  /** The whole message as one text, for screen readers. */
  screenReaderText: string;
}

export const mythAnswers = ['myth', 'fact'] as const;

export function getFeedback(block: LessonBlock, answer: number, language: Language): Feedback | null {
  const t = translator('learning', language);
  switch (block.type) {
    case 'card':
      return null;
    case 'myth':
      return getMythFeedback(block, answer, t);
    case 'quiz':
      return getQuizFeedback(block, answer, t);
    case 'estimate':
      return getEstimateFeedback(block, answer, t, formatMoney(block.answer, language, block.unit));
  }
}

const getToneAndTitle = (isCorrect: boolean, t: TranslateLearning) =>
  isCorrect
    ? ({ tone: 'success', title: t('quizCorrect') } as const)
    : ({ tone: 'warning', title: t('quizWrong') } as const);

function getMythFeedback(
  { answer: correctAnswer, explanation }: MythBlock,
  answer: number,
  t: TranslateLearning,
): Feedback {
  const isCorrect = mythAnswers[answer] === correctAnswer;
  const { tone, title } = getToneAndTitle(isCorrect, t);
  const body = t(isCorrect ? 'mythRight' : 'mythWrong');
  const screenReaderText = `${title} ${body} ${t('rememberLabel')}: ${explanation}`;
  return { tone, title, body, sentenceToRemember: explanation, screenReaderText };
}

function getQuizFeedback(
  { choices, correctIndex }: QuizBlock,
  answer: number,
  t: TranslateLearning,
): Feedback {
  const isCorrect = answer === correctIndex;
  const { tone, title } = getToneAndTitle(isCorrect, t);
  const { explanation } = choices[answer]!;
  const body = isCorrect
    ? explanation
    : `${t('correctAnswer', { answer: choices[correctIndex]!.text })}. ${explanation}`;
  return { tone, title, body, screenReaderText: `${title} ${body}` };
}

function getEstimateFeedback(
  block: EstimateBlock,
  guess: number,
  t: TranslateLearning,
  answer: string,
): Feedback {
  const { explanation } = block;
  const isGuessClose = estimateIsClose(block, guess);
  const screenReaderText = `${t(isGuessClose ? 'estimateClose' : 'estimateFar', { answer })} ${explanation}`;
  return isGuessClose
    ? {
        tone: 'success',
        title: t('estimateCloseTitle'),
        body: t('estimateAnswerBody', { answer, explanation }),
        screenReaderText,
      }
    : { tone: 'info', title: t('estimateFar', { answer }), body: explanation, screenReaderText };
}

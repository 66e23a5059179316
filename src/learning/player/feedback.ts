import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { type Translate, translator } from '@/src/i18n/translator';
import { estimateIsClose } from '../estimates';
import type { EstimateBlock, LessonBlock, MythBlock, QuizBlock } from '../lessonBlocks';

type TranslateLearning = Translate<'learning'>;

/** The feedback on an answer. For a wrong answer, it explains the correct one. */
export interface Feedback {
  tone: 'success' | 'warning' | 'info';
  title: string;
  body: string;
  /** Shown on a separate card below the feedback. */
  takeaway?: string;
  /** The complete feedback as one text, for screen readers. */
  announcement: string;
}

export const mythAnswers = ['myth', 'fact'] as const;

export function getFeedback(block: LessonBlock, answer: number, language: Language): Feedback | null {
  const t = translator('learning', language);
  switch (block.type) {
    case 'card':
      return null;
    case 'myth':
      return mythFeedback(block, answer, t);
    case 'quiz':
      return quizFeedback(block, answer, t);
    case 'estimate':
      return estimateFeedback(block, answer, t, formatMoney(block.answer, language, block.unit));
  }
}

const toneAndTitle = (isCorrect: boolean, t: TranslateLearning) =>
  isCorrect
    ? ({ tone: 'success', title: t('quizCorrect') } as const)
    : ({ tone: 'warning', title: t('quizWrong') } as const);

function mythFeedback(
  { answer: correctAnswer, explanation }: MythBlock,
  answer: number,
  t: TranslateLearning,
): Feedback {
  const isCorrect = mythAnswers[answer] === correctAnswer;
  const { tone, title } = toneAndTitle(isCorrect, t);
  const body = t(isCorrect ? 'mythRight' : 'mythWrong');
  const announcement = `${title} ${body} ${t('rememberLabel')}: ${explanation}`;
  return { tone, title, body, takeaway: explanation, announcement };
}

function quizFeedback({ choices, correctIndex }: QuizBlock, answer: number, t: TranslateLearning): Feedback {
  const isCorrect = answer === correctIndex;
  const { tone, title } = toneAndTitle(isCorrect, t);
  const { explanation } = choices[answer]!;
  const body = isCorrect
    ? explanation
    : `${t('correctAnswer', { answer: choices[correctIndex]!.text })}. ${explanation}`;
  return { tone, title, body, announcement: `${title} ${body}` };
}

function estimateFeedback(
  block: EstimateBlock,
  guess: number,
  t: TranslateLearning,
  answer: string,
): Feedback {
  const { explanation } = block;
  const isClose = estimateIsClose(block, guess);
  const announcement = `${t(isClose ? 'estimateClose' : 'estimateFar', { answer })} ${explanation}`;
  return isClose
    ? {
        tone: 'success',
        title: t('estimateCloseTitle'),
        body: t('estimateAnswerBody', { answer, explanation }),
        announcement,
      }
    : { tone: 'info', title: t('estimateFar', { answer }), body: explanation, announcement };
}

import { formatMoney } from '@/src/i18n/format';
import type { Language } from '@/src/i18n/languages';
import { type Translate, translator } from '@/src/i18n/translator';
import { estimateIsClose } from '../estimates';
import type { EstimateBlock, LessonBlock, MythBlock, QuizBlock } from '../lessonBlocks';

type Words = Translate<'learning'>;

/** What an answer is told: a wrong one is explained, not scolded. */
export interface Feedback {
  tone: 'success' | 'warning' | 'info';
  title: string;
  body: string;
  /** A second thought, on paper of its own. */
  remember?: string;
  /** The whole of it, for ears. */
  spoken: string;
}

export const mythAnswers = ['myth', 'fact'] as const;

export function feedbackOn(block: LessonBlock, answer: number, language: Language): Feedback | null {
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

const verdict = (right: boolean, t: Words) =>
  right
    ? ({ tone: 'success', title: t('quizCorrect') } as const)
    : ({ tone: 'warning', title: t('quizWrong') } as const);

function mythFeedback({ answer: truth, explanation }: MythBlock, answer: number, t: Words): Feedback {
  const right = mythAnswers[answer] === truth;
  const { tone, title } = verdict(right, t);
  const body = t(right ? 'mythRight' : 'mythWrong');
  const spoken = `${title} ${body} ${t('rememberLabel')}: ${explanation}`;
  return { tone, title, body, remember: explanation, spoken };
}

function quizFeedback({ choices, correctIndex }: QuizBlock, answer: number, t: Words): Feedback {
  const right = answer === correctIndex;
  const { tone, title } = verdict(right, t);
  const { explanation } = choices[answer]!;
  const body = right
    ? explanation
    : `${t('correctAnswer', { answer: choices[correctIndex]!.text })}. ${explanation}`;
  return { tone, title, body, spoken: `${title} ${body}` };
}

function estimateFeedback(block: EstimateBlock, guess: number, t: Words, answer: string): Feedback {
  const { explanation } = block;
  const close = estimateIsClose(block, guess);
  const spoken = `${t(close ? 'estimateClose' : 'estimateFar', { answer })} ${explanation}`;
  return close
    ? {
        tone: 'success',
        title: t('estimateCloseTitle'),
        body: t('estimateAnswerBody', { answer, explanation }),
        spoken,
      }
    : { tone: 'info', title: t('estimateFar', { answer }), body: explanation, spoken };
}

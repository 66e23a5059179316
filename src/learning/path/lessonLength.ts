import type { BlockLesson } from '../lessonBlocks';

const secondsPerBlock = 15;

export const lessonMinutes = ({ blocks }: BlockLesson): number =>
  Math.max(2, Math.round((blocks.length * secondsPerBlock) / 60));

/** A lesson counts as practice if the user has to estimate an amount. */
export const lessonKindKey = ({ blocks }: BlockLesson) =>
  blocks.some(({ type }) => type === 'estimate') ? 'lessonKindPractice' : 'lessonKindBasic';

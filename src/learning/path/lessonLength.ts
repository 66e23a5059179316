import type { BlockLesson } from '../lessonBlocks';

const secondsPerBlock = 15;

export const lessonMinutes = ({ blocks }: BlockLesson): number =>
  Math.max(2, Math.round((blocks.length * secondsPerBlock) / 60));

/** Returns the translation key for the type of lesson, such as practice. */
export const lessonKindKey = ({ blocks }: BlockLesson) =>
  blocks.some(({ type }) => type === 'estimate') ? 'lessonKindPractice' : 'lessonKindBasic';

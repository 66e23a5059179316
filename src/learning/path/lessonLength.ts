import type { BlockLesson } from '../lessonBlocks';

const secondsPerBlock = 15;

export const lessonMinutes = ({ blocks }: BlockLesson): number =>
  Math.max(2, Math.round((blocks.length * secondsPerBlock) / 60));

/** Whether a lesson has something to try one's hand at. */
export const lessonKindKey = ({ blocks }: BlockLesson) =>
  blocks.some(({ type }) => type === 'estimate') ? 'lessonKindPractice' : 'lessonKindBasic';

import { isNumber } from './boxes';

interface Read {
  confidence?: number;
}

/** What a line counts for when its recogniser said nothing about it. */
const UNSTATED = 0.75;

export function lowestConfidence(read: Read[]): number {
  return Math.min(...read.map(({ confidence }) => (isNumber(confidence) ? confidence : UNSTATED)));
}

/** Within 0 to 1, fit for a score. */
export function clampedConfidence({ confidence }: Read, unstated = UNSTATED): number {
  return isNumber(confidence) ? Math.min(1, Math.max(0, confidence)) : unstated;
}

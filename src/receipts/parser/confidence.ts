import { isFiniteNumber } from './boxes';

interface RecognizedText {
  confidence?: number;
}

/** Used for texts that were recognized without a confidence value. */
const DEFAULT_CONFIDENCE = 0.75;

export function getLowestConfidence(texts: RecognizedText[]): number {
  return Math.min(
    ...texts.map(({ confidence }) => (isFiniteNumber(confidence) ? confidence : DEFAULT_CONFIDENCE)),
  );
}

/** Returns the confidence, limited to the range from 0 to 1. */
export function getClampedConfidence(
  { confidence }: RecognizedText,
  defaultConfidence = DEFAULT_CONFIDENCE,
): number {
  return isFiniteNumber(confidence) ? Math.min(1, Math.max(0, confidence)) : defaultConfidence;
}

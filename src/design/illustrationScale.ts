import { useWindowDimensions } from 'react-native';

/** Pieces of paper with a shape of their own grow with the reader's text up to here, and so does what stands on them. */
export const maxPaperScale = 1.5;

export const usePaperScale = (): number =>
  Math.min(maxPaperScale, Math.max(1, useWindowDimensions().fontScale));

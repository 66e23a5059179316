import { useWindowDimensions } from 'react-native';

/** The largest factor by which illustrations, and texts on them, grow with the user's text size. */
export const maxIllustrationScale = 1.5;

export const useIllustrationScale = (): number =>
  Math.min(maxIllustrationScale, Math.max(1, useWindowDimensions().fontScale));

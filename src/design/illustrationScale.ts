import { useWindowDimensions } from 'react-native';

/** If the user has chosen large text, illustrations grow by at most this factor. */
export const maxIllustrationScale = 1.5;

export const useIllustrationScale = (): number =>
  Math.min(maxIllustrationScale, Math.max(1, useWindowDimensions().fontScale));

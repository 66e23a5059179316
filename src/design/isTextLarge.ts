import { PixelRatio } from 'react-native';

/**
 * Whether the reader's letters are so large that a line holds only a few words. What stands side by side then goes one
 * below the other, and a name takes more lines rather than be cut.
 */
export const isTextLarge = (): boolean => PixelRatio.getFontScale() > 1.3;

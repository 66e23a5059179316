import { PixelRatio } from 'react-native';

/** Whether the user has chosen large text. */
export const isTextLarge = (): boolean => PixelRatio.getFontScale() > 1.3;

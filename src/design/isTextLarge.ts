import { PixelRatio } from 'react-native';

/** Whether the user has chosen large text. Layouts then show fewer elements next to each other. */
export const isTextLarge = (): boolean => PixelRatio.getFontScale() > 1.3;

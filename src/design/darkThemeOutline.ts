import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';

const getOutlineStyle = memoizeStyle((borderColor: string) => ({ borderWidth: 1, borderColor }));

/** Returns an outline for a selected option in the dark theme, where its background is hard to see. */
export const getDarkThemeOutline = (theme: 'light' | 'dark', { controlBorder }: MobileColors) =>
  theme === 'dark' && getOutlineStyle(controlBorder);

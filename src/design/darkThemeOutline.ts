import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';

const getOutlineStyle = memoizeStyle((borderColor: string) => ({ borderWidth: 1, borderColor }));

/** Returns an outline that makes selected options easier to see in the dark theme. */
export const getDarkThemeOutline = (theme: 'light' | 'dark', { controlBorder }: MobileColors) =>
  theme === 'dark' && getOutlineStyle(controlBorder);

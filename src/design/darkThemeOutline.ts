import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';

const outlineStyle = memoizeStyle((borderColor: string) => ({ borderWidth: 1, borderColor }));

/** Returns an outline for a selected option in the dark theme, where its background is hard to see. */
export const darkThemeOutline = (theme: 'light' | 'dark', { controlBorder }: MobileColors) =>
  theme === 'dark' && outlineStyle(controlBorder);

import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';

const outlined = memoizeStyle((borderColor: string) => ({ borderWidth: 1, borderColor }));

/** For the chosen part of a switch. In the dark, its paper and the ground are nearly alike, and no shadow falls. */
export const darkThemeOutline = (theme: 'light' | 'dark', { controlBorder }: MobileColors) =>
  theme === 'dark' && outlined(controlBorder);

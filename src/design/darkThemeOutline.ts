import { keptStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';

const outlined = keptStyle((borderColor: string) => ({ borderWidth: 1, borderColor }));

/** For the chosen part of a switch. In the dark, its paper and the ground are nearly alike, and no shadow falls. */
export const outlineInDark = (theme: 'light' | 'dark', { controlBorder }: MobileColors) =>
  theme === 'dark' && outlined(controlBorder);

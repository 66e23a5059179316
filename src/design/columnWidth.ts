import { paperSpace } from './tokens';

/** How wide the content of a screen is in a window. */
export const columnWidth = (window: number): number => Math.min(window, 720) - 2 * paperSpace.screen;

import { paperSpace } from './tokens';

/** How wide the content of a screen is in a window. */
export const columnWidth = (window: number): number => Math.min(window, 720) - 2 * paperSpace.screen;

/** From the window's edge to that content: what lies on a screen keeps to its column. */
export const columnMargin = (window: number): number => (window - columnWidth(window)) / 2;

import { paperSpace } from './tokens';

/** Returns the width of a screen's content without its margins. */
export const getContentWidth = (windowWidth: number): number =>
  Math.min(windowWidth, 720) - 2 * paperSpace.screen;

/** Returns the distance between the edge of the window and the content of a screen. */
export const getContentMargin = (windowWidth: number): number =>
  (windowWidth - getContentWidth(windowWidth)) / 2;

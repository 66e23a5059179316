import { type GrayImage, INK_THRESHOLD } from './grayImage';
import type { Marks } from './marks';

/** The gap between two lines of a digit must be brighter than the lines by at least this value. */
const MIN_GAP_CONTRAST = 40;

/** Some receipts have zeros with a dot inside. This removes the dot, so that they are read correctly. */
export function removeZeroDots(
  { width, height, data }: GrayImage,
  { boxes, markIndexAt }: Marks,
  textHeight: number,
): GrayImage {
  const cleanedData = data.slice();
  /** Searches in one direction for the next dark pixel after a bright gap. */
  const findMarkBeyondGap = (start: number, step: number, maxDistance: number) => {
    let brightestIndex = start;
    for (let n = 1, index = start + step; n < maxDistance; n += 1, index += step) {
      const brightness = data[index]!;
      if (brightness > data[brightestIndex]!) brightestIndex = index;
      else if (
        brightness < INK_THRESHOLD &&
        brightness < data[brightestIndex]! - MIN_GAP_CONTRAST &&
        data[brightestIndex]! > data[start]! + MIN_GAP_CONTRAST
      ) {
        return { ring: markIndexAt[index]!, brightestIndex };
      }
    }
    return null;
  };
  for (let index = 0; index < data.length; index += 1) {
    if (!markIndexAt[index]) continue;
    // Searches for the left side of the zero.
    const markLeftOfDot = findMarkBeyondGap(index, -1, textHeight * 0.35);
    const markRightOfDot = markLeftOfDot && findMarkBeyondGap(index, 1, textHeight * 0.35);
    if (!markRightOfDot || markRightOfDot.ring !== markLeftOfDot.ring) continue;
    const { ring } = markLeftOfDot;
    if (boxes[ring]!.bottom - boxes[ring]!.top > textHeight * 2) continue;
    const isZeroRingInDirection = (step: number) => {
      const markInDirection = findMarkBeyondGap(index, step, textHeight * 0.5);
      return markInDirection?.ring === ring && data[markInDirection.brightestIndex]! >= INK_THRESHOLD;
    };
    if (!isZeroRingInDirection(-width) || !isZeroRingInDirection(width)) continue;
    // Erases the dot and up to two rows of pixels above and below it.
    for (let rowOffset = -2 * width; rowOffset <= 2 * width; rowOffset += width) {
      cleanedData.fill(
        255,
        markLeftOfDot.brightestIndex + rowOffset,
        markRightOfDot.brightestIndex + rowOffset + 1,
      );
    }
  }
  return { width, height, data: cleanedData };
}

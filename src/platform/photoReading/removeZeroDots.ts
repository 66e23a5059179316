import { type GrayImage, INK_THRESHOLD } from './grayImage';
import type { Marks } from './marks';

/** A gap between two strokes must be brighter than both by at least this much. */
const MIN_GAP_CONTRAST = 40;

/**
 * Erases the dot that some receipt printers print inside zeros, because such zeros are read as 9, 8 or 6. No letter has
 * separate ink inside a closed ring.
 */
export function removeZeroDots(
  { width, height, data }: GrayImage,
  { boxes, markAt }: Marks,
  textHeight: number,
): GrayImage {
  const cleaned = data.slice();
  /** Finds the next mark behind a gap, and the brightest pixel of that gap. */
  const findMarkBeyondGap = (start: number, step: number, maxDistance: number) => {
    let gap = start;
    for (let n = 1, index = start + step; n < maxDistance; n += 1, index += step) {
      const brightness = data[index]!;
      if (brightness > data[gap]!) gap = index;
      else if (
        brightness < INK_THRESHOLD &&
        brightness < data[gap]! - MIN_GAP_CONTRAST &&
        data[gap]! > data[start]! + MIN_GAP_CONTRAST
      ) {
        return { ring: markAt[index]!, gap };
      }
    }
    return null;
  };
  for (let index = 0; index < data.length; index += 1) {
    if (!markAt[index]) continue;
    // In narrow zeros, the dot can touch the ring on the left and right, but never above and below.
    const before = findMarkBeyondGap(index, -1, textHeight * 0.35);
    const after = before && findMarkBeyondGap(index, 1, textHeight * 0.35);
    if (!after || after.ring !== before.ring) continue;
    const { ring } = before;
    if (boxes[ring]!.bottom - boxes[ring]!.top > textHeight * 2) continue;
    const isRingInDirection = (step: number) => {
      const found = findMarkBeyondGap(index, step, textHeight * 0.5);
      return found?.ring === ring && data[found.gap]! >= INK_THRESHOLD;
    };
    if (!isRingInDirection(-width) || !isRingInDirection(width)) continue;
    // Also erases the blurred edge of the dot, up to two rows above and below.
    for (let row = -2 * width; row <= 2 * width; row += width) {
      cleaned.fill(255, before.gap + row, after.gap + row + 1);
    }
  }
  return { width, height, data: cleaned };
}

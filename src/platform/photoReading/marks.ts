import type { BoundingBox } from '../textReader';
import { type GrayImage, INK_THRESHOLD } from './grayImage';

/** All marks on a page. A mark is a group of connected dark pixels, such as a letter. */
export interface Marks {
  /** The position and size of each mark. */
  boxes: BoundingBox[];
  /** For each pixel, the index of its mark in `boxes`. 0 means that the pixel isn't dark. */
  markIndexAt: Int32Array;
}

export function findMarks({ width, data }: GrayImage): Marks {
  const boxes: BoundingBox[] = [{ left: 0, top: 0, right: 0, bottom: 0 }];
  const markIndexAt = new Int32Array(data.length);
  const pixelsToVisit: number[] = [];
  const addPixel = (index: number, markIndex: number) => {
    if (markIndexAt[index] !== 0 || data[index]! >= INK_THRESHOLD) return;
    markIndexAt[index] = markIndex;
    pixelsToVisit.push(index);
  };
  for (let firstPixel = 0; firstPixel < data.length; firstPixel += 1) {
    if (data[firstPixel]! >= INK_THRESHOLD || markIndexAt[firstPixel]) continue;
    const markIndex = boxes.length;
    markIndexAt[firstPixel] = markIndex;
    pixelsToVisit.push(firstPixel);
    let [left, right, bottom] = [width, 0, 0];
    for (let index = pixelsToVisit.pop(); index !== undefined; index = pixelsToVisit.pop()) {
      const y = Math.floor(index / width);
      const x = index - y * width;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y > bottom) bottom = y;
      // Only pixels directly above, below, left or right are connected.
      if (x > 0) addPixel(index - 1, markIndex);
      if (x < width - 1) addPixel(index + 1, markIndex);
      addPixel(index - width, markIndex);
      addPixel(index + width, markIndex);
    }
    boxes.push({ left, top: Math.floor(firstPixel / width), right: right + 1, bottom: bottom + 1 });
  }
  return { boxes, markIndexAt };
}

/** Returns the usual height of the letters on the page, or 0 if there are no letters. */
export function getLetterHeight({ boxes, markIndexAt }: Marks, { width }: GrayImage): number {
  const letterHeights: number[] = [];
  for (const [markIndex, { left, top, right, bottom }] of boxes.entries()) {
    const height = bottom - top;
    if (height < 5 || right - left > 2 * height) continue;
    const middleRowStart = ((top + bottom) >> 1) * width;
    const searchEnd = middleRowStart + Math.min(width, right + height);
    let index = middleRowStart + right;
    while (index < searchEnd && (!markIndexAt[index] || markIndexAt[index] === markIndex)) index += 1;
    if (index === searchEnd) continue;
    const neighborBox = boxes[markIndexAt[index]!]!;
    if (Math.abs(neighborBox.bottom - bottom) + Math.abs(neighborBox.top - top) < height * 0.3)
      letterHeights.push(height);
  }
  return letterHeights.sort((a, b) => a - b)[Math.floor(letterHeights.length / 2)] ?? 0;
}

import type { BoundingBox } from '../textReader';
import { type GrayImage, INK_THRESHOLD } from './grayImage';

/** A mark is a group of connected dark pixels on a page: a letter, an accent or a line. */
export interface Marks {
  /** The box of each mark. Index 0 is unused. */
  boxes: BoundingBox[];
  /** For each pixel the number of its mark, or 0 if it isn't ink. */
  markAt: Int32Array;
}

export function findMarks({ width, data }: GrayImage): Marks {
  const boxes: BoundingBox[] = [{ left: 0, top: 0, right: 0, bottom: 0 }];
  const markAt = new Int32Array(data.length);
  const pixelsToVisit: number[] = [];
  const addPixel = (index: number, mark: number) => {
    if (markAt[index] !== 0 || data[index]! >= INK_THRESHOLD) return;
    markAt[index] = mark;
    pixelsToVisit.push(index);
  };
  for (let first = 0; first < data.length; first += 1) {
    if (data[first]! >= INK_THRESHOLD || markAt[first]) continue;
    const mark = boxes.length;
    markAt[first] = mark;
    pixelsToVisit.push(first);
    let [left, right, bottom] = [width, 0, 0];
    for (let index = pixelsToVisit.pop(); index !== undefined; index = pixelsToVisit.pop()) {
      const y = Math.floor(index / width);
      const x = index - y * width;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y > bottom) bottom = y;
      // Diagonal neighbors aren't connected. Otherwise, the dot in a zero could become one mark with the zero.
      if (x > 0) addPixel(index - 1, mark);
      if (x < width - 1) addPixel(index + 1, mark);
      addPixel(index - width, mark);
      addPixel(index + width, mark);
    }
    boxes.push({ left, top: Math.floor(first / width), right: right + 1, bottom: bottom + 1 });
  }
  return { boxes, markAt };
}

/** The usual height of letters that have a neighbor of the same height. Returns 0 if there are none. */
export function getLetterHeight({ boxes, markAt }: Marks, { width }: GrayImage): number {
  const heights: number[] = [];
  for (const [mark, { left, top, right, bottom }] of boxes.entries()) {
    const height = bottom - top;
    if (height < 5 || right - left > 2 * height) continue;
    const row = ((top + bottom) >> 1) * width;
    const end = row + Math.min(width, right + height);
    let index = row + right;
    while (index < end && (!markAt[index] || markAt[index] === mark)) index += 1;
    if (index === end) continue;
    const next = boxes[markAt[index]!]!;
    if (Math.abs(next.bottom - bottom) + Math.abs(next.top - top) < height * 0.3) heights.push(height);
  }
  return heights.sort((a, b) => a - b)[Math.floor(heights.length / 2)] ?? 0;
}

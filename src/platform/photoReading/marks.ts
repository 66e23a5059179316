import type { ReadBox } from '../textReader';
import { type Grey, INK } from './grayImage';

/** The connected pieces of ink on a page: letters, accents, rules. */
export interface Marks {
  /** From 1 on. */
  boxes: ReadBox[];
  /** For each pixel the number of its mark, or 0 on blank paper. */
  markAt: Int32Array;
}

export function findMarks({ width, data }: Grey): Marks {
  const boxes: ReadBox[] = [{ left: 0, top: 0, right: 0, bottom: 0 }];
  const markAt = new Int32Array(data.length);
  const found: number[] = [];
  const take = (at: number, mark: number) => {
    if (markAt[at] !== 0 || data[at]! >= INK) return;
    markAt[at] = mark;
    found.push(at);
  };
  for (let first = 0; first < data.length; first += 1) {
    if (data[first]! >= INK || markAt[first]) continue;
    const mark = boxes.length;
    markAt[first] = mark;
    found.push(first);
    let [left, right, bottom] = [width, 0, 0];
    for (let at = found.pop(); at !== undefined; at = found.pop()) {
      const y = Math.floor(at / width);
      const x = at - y * width;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y > bottom) bottom = y;
      // Where a zero's dot and its ring touch at their corners only, they are still two marks.
      if (x > 0) take(at - 1, mark);
      if (x < width - 1) take(at + 1, mark);
      take(at - width, mark);
      take(at + width, mark);
    }
    boxes.push({ left, top: Math.floor(first / width), right: right + 1, bottom: bottom + 1 });
  }
  return { boxes, markAt };
}

/** How high the letters are that have others of their height beside them; 0 where there is no such print. */
export function letterHeight({ boxes, markAt }: Marks, { width }: Grey): number {
  const heights: number[] = [];
  for (const [mark, { left, top, right, bottom }] of boxes.entries()) {
    const height = bottom - top;
    if (height < 5 || right - left > 2 * height) continue;
    const row = ((top + bottom) >> 1) * width;
    const end = row + Math.min(width, right + height);
    let at = row + right;
    while (at < end && (!markAt[at] || markAt[at] === mark)) at += 1;
    if (at === end) continue;
    const next = boxes[markAt[at]!]!;
    if (Math.abs(next.bottom - bottom) + Math.abs(next.top - top) < height * 0.3) heights.push(height);
  }
  return heights.sort((a, b) => a - b)[Math.floor(heights.length / 2)] ?? 0;
}

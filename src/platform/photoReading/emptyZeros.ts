import type { Grey } from './grey';
import type { Marks } from './marks';

/** Some tills print a dot into their zeros, which then read as 9, 8 or 6. No letter holds a mark of its own inside. */
export function emptyZeros(
  { width, height, data }: Grey,
  { boxes, markAt }: Marks,
  textHeight: number,
): Grey {
  const cleaned = data.slice();
  const reach = textHeight * 0.35;
  /** The first other mark on the way, or 0 where none is near. */
  const meets = (dot: number, from: number, step: number) => {
    let at = from;
    for (let blank = 0; blank < reach; at += step) {
      const mark = markAt[at];
      if (mark && mark !== dot) return mark;
      if (!mark) blank += 1;
    }
    return 0;
  };
  for (const [dot, { left, top, right, bottom }] of boxes.entries()) {
    if (dot === 0 || right - left > reach || bottom - top > reach) continue;
    const middle = ((top + bottom) >> 1) * width + ((left + right) >> 1);
    const ring = meets(dot, middle, 1);
    // The dots of a matrix printer lie between each other, but not within one mark.
    if (!ring || [-1, width, -width].some((step) => meets(dot, middle, step) !== ring)) continue;
    if (boxes[ring]!.bottom - boxes[ring]!.top > textHeight * 2) continue;
    for (let y = top - 2; y < bottom + 2; y += 1) {
      cleaned.fill(255, y * width + left - 2, y * width + right + 2);
    }
  }
  return { width, height, data: cleaned };
}

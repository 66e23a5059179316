import { type Grey, INK } from './grayImage';
import type { Marks } from './marks';

/** A gap between two strokes is lighter than both by this much, however blurred they are. */
const GAP = 40;

/** Some tills print a dot into their zeros, which then read as 9, 8 or 6. No letter has ink inside a ring of its own. */
export function emptyZeros(
  { width, height, data }: Grey,
  { boxes, markAt }: Marks,
  textHeight: number,
): Grey {
  const cleaned = data.slice();
  /** The mark behind the next gap, and where the gap is lightest. */
  const beyondGap = (start: number, step: number, reach: number) => {
    let gap = start;
    for (let n = 1, at = start + step; n < reach; n += 1, at += step) {
      const light = data[at]!;
      if (light > data[gap]!) gap = at;
      else if (light < INK && light < data[gap]! - GAP && data[gap]! > data[start]! + GAP) {
        return { ring: markAt[at]!, gap };
      }
    }
    return null;
  };
  for (let at = 0; at < data.length; at += 1) {
    if (!markAt[at]) continue;
    // Where a zero is narrow, the dot may have run into the ring on both sides, but never above and below.
    const before = beyondGap(at, -1, textHeight * 0.35);
    const after = before && beyondGap(at, 1, textHeight * 0.35);
    if (!after || after.ring !== before.ring) continue;
    const { ring } = before;
    if (boxes[ring]!.bottom - boxes[ring]!.top > textHeight * 2) continue;
    const isRingBeyond = (step: number) => {
      const found = beyondGap(at, step, textHeight * 0.5);
      return found?.ring === ring && data[found.gap]! >= INK;
    };
    if (!isRingBeyond(-width) || !isRingBeyond(width)) continue;
    // With its blurred rim, which reaches two rows further.
    for (let row = -2 * width; row <= 2 * width; row += width) {
      cleaned.fill(255, before.gap + row, after.gap + row + 1);
    }
  }
  return { width, height, data: cleaned };
}

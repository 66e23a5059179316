import type { Grey } from './grayImage';

/** Darker pixels may belong to a rule, or to a row of dashes that blur into one. */
const FAINT = 170;
/** How far a line's blurred edge reaches, in pixels. */
const EDGE = 2;

/** Whitens long straight lines: a recogniser reads them as letters, or loses the table's cells. What touches them stays. */
export function eraseRules(page: Grey, textHeight: number): Grey {
  const { width, height, data } = page;
  const cleaned = data.slice();
  const stepAcross = findRules(page, textHeight * 4);
  /** There is ink beyond the rule and its edge: a letter stands on it, or hangs from it. */
  const isHeld = (at: number, step: number) => {
    let end = at;
    for (let n = 0; stepAcross[end]; n += 1, end += step) if (n > textHeight) return false;
    return data[end]! < FAINT && data[end + step]! < FAINT;
  };
  for (let at = 0; at < data.length; at += 1) {
    const across = stepAcross[at]!;
    if (!across || isHeld(at, across) || isHeld(at, -across)) continue;
    cleaned[at] = 255;
    for (const step of [across, -across]) {
      // Up to where the next letter begins.
      for (let n = 1; n <= EDGE && data[at + n * step]! >= data[at + (n - 1) * step]!; n += 1) {
        cleaned[at + n * step] = 255;
      }
    }
  }
  return { width, height, data: cleaned };
}

/** For each pixel of a rule, the step that leads across it: to the next row, or to the next pixel. 0 elsewhere. */
function findRules({ width, height, data }: Grey, least: number): Uint16Array {
  const stepAcross = new Uint16Array(data.length);
  const mark = (end: number, length: number, along: number, across: number) => {
    if (length < least || !isSlender(data, end, length, along, across)) return;
    for (let n = 1; n <= length; n += 1) stepAcross[end - n * along] = across;
  };
  const standing = new Uint16Array(width);
  for (let y = 0, at = 0; y < height; y += 1) {
    let lying = 0;
    for (let x = 0; x < width; x += 1, at += 1) {
      if (data[at]! < FAINT) {
        lying += 1;
        standing[x]! += 1;
        continue;
      }
      if (lying) mark(at, lying, 1, width);
      if (standing[x]) mark(at, standing[x]!, width, 1);
      lying = 0;
      standing[x] = 0;
    }
    mark(at, lying, 1, width);
  }
  for (let x = 0; x < width; x += 1) mark(height * width + x, standing[x]!, width, 1);
  return stepAcross;
}

/** The strokes of a large title are long too, but thicker. */
function isSlender(data: Uint8Array, end: number, length: number, along: number, across: number): boolean {
  const most = length / 8;
  let [slender, seen] = [0, 0];
  for (let n = 1; n <= length; n += 4, seen += 1) {
    const at = end - n * along;
    let thickness = 1;
    for (const step of [across, -across]) {
      for (let near = at + step; thickness <= most && data[near]! < FAINT; near += step) thickness += 1;
    }
    if (thickness <= most) slender += 1;
  }
  return slender > seen / 2;
}

import type { ImageSize } from '../images';
import { type Grey, withoutInk } from './grayImage';

/** Of a letter's stroke, in pixels. */
const LONGEST = 40;

export interface TextDirection {
  /** The lines run from top to bottom, or from bottom to top. */
  sideways: boolean;
  /** How far they fall to the right (or, sideways, lean to the left), in degrees. */
  slope: number;
  /** Of a usual line, without the gap to the next one. */
  lineHeight: number;
}

/** Finds how the lines of print run in a small picture (some 600 pixels), up to `reach` degrees askew. */
export function textDirection(picture: Grey, reach: number): TextDirection {
  const { xs, ys } = inkOf(picture);
  const across = steepest({ xs, ys }, picture, reach);
  const standing = { width: picture.height, height: picture.width };
  const along = steepest({ xs: ys, ys: xs.map((x) => picture.width - 1 - x) }, standing, reach);
  const heights = [usualRun(across.rows), usualRun(along.rows)] as const;
  // The letters of a till stand in columns too, but what is as high as a line reaches over the gaps between these.
  const step = Math.max(2, Math.min(...heights));
  const sideways = contrastOf(along.rows, step) > contrastOf(across.rows, step);
  return { sideways, slope: (sideways ? along : across).slope, lineHeight: heights[sideways ? 1 : 0] };
}

/** Where the dark pixels lie. */
interface Ink {
  xs: Int32Array;
  ys: Int32Array;
}

/** Dark marks the size of letters: rules, frames and the rim of the paper are longer. */
function inkOf(picture: Grey): Ink {
  const { width, height, data } = picture;
  const plain = withoutInk(picture, 5).data;
  const isInk = new Uint8Array(data.length);
  for (let at = 0; at < data.length; at += 1) if (data[at]! < plain[at]! * 0.8) isInk[at] = 1;
  const isLetter = isInk.slice();
  for (let y = 0; y < height; y += 1) dropLong(isInk, isLetter, y * width, 1, width);
  for (let x = 0; x < width; x += 1) dropLong(isInk, isLetter, x, width, height);

  const xs = new Int32Array(data.length);
  const ys = new Int32Array(data.length);
  let count = 0;
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      if (!isLetter[y * width + x]) continue;
      xs[count] = x;
      ys[count] = y;
      count += 1;
    }
  }
  return { xs: xs.subarray(0, count), ys: ys.subarray(0, count) };
}

function dropLong(isInk: Uint8Array, isLetter: Uint8Array, start: number, step: number, length: number) {
  let run = 0;
  for (let n = 0; n <= length; n += 1) {
    if (n < length && isInk[start + n * step]) {
      run += 1;
      continue;
    }
    if (run > LONGEST) for (let back = 1; back <= run; back += 1) isLetter[start + (n - back) * step] = 0;
    run = 0;
  }
}

/** Looked at along its lines, print falls into dark rows and light gaps: the angle with the sharpest change wins. */
function steepest(ink: Ink, size: ImageSize, reach: number) {
  let best = lookAlong(ink, size, 0);
  const tryAngles = (from: number, to: number, step: number) => {
    for (let slope = from; slope <= to; slope += step) {
      const seen = lookAlong(ink, size, slope);
      if (seen.contrast > best.contrast) best = seen;
    }
  };
  tryAngles(-reach, reach, 1);
  tryAngles(best.slope - 0.8, best.slope + 0.8, 0.2);
  return best;
}

function lookAlong({ xs, ys }: Ink, { width, height }: ImageSize, slope: number) {
  const fall = Math.tan((slope * Math.PI) / 180);
  const most = Math.ceil(width * Math.abs(fall));
  // The right half stands below the left one: on crumpled paper no line runs straight all the way.
  const below = height + 2 * most + 4;
  const shifts = Int32Array.from(
    { length: width },
    (_, x) => most - Math.round(x * fall) + (x < width / 2 ? 0 : below),
  );
  const rows = new Int32Array(2 * below);
  for (let n = 0; n < xs.length; n += 1) rows[ys[n]! + shifts[xs[n]!]!]! += 1;
  return { slope, contrast: contrastOf(rows, 2), rows };
}

/** How much each few rows differ from the ones before them. */
function contrastOf(rows: Int32Array, few: number): number {
  let contrast = 0;
  let difference = 0;
  const at = (n: number) => rows[n] ?? 0;
  for (let n = 0; n < rows.length + few; n += 1) {
    difference += at(n) - 2 * at(n - few) + at(n - 2 * few);
    contrast += difference ** 2;
  }
  return contrast;
}

/** The middle length of the runs of rows that hold print. */
function usualRun(rows: Int32Array): number {
  const filled = [...rows].filter((count) => count > 0).sort((a, b) => a - b);
  const least = (filled[Math.floor(filled.length / 2)] ?? 0) * 0.5;
  const runs: number[] = [];
  let run = 0;
  for (const count of rows) {
    if (count > least) run += 1;
    else if (run > 0) {
      // Rules and rows of dashes are thinner than any letter.
      if (run > 2) runs.push(run);
      run = 0;
    }
  }
  return runs.sort((a, b) => a - b)[Math.floor(runs.length / 2)] ?? 0;
}

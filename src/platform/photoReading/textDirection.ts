import type { ImageSize } from '../images';
import { type GrayImage, removeInk } from './grayImage';

/** The longest stroke of a letter, in pixels. */
const MAX_STROKE_LENGTH = 40;

export interface TextDirection {
  /** The lines of text run up or down. */
  isSideways: boolean;
  /**
   * The slope of the lines in degrees. Positive means that they go down to the right or, if the text is sideways, lean
   * to the left.
   */
  slope: number;
  /** The usual height of a line, without the gap to the next one. */
  lineHeight: number;
}

/**
 * Finds the direction of the text in a small picture (about 600 pixels). Lines may slope by up to `maxSlope` degrees.
 */
export function findTextDirection(picture: GrayImage, maxSlope: number): TextDirection {
  const { xs, ys } = findLetterPixels(picture);
  const horizontal = findBestSlope({ xs, ys }, picture, maxSlope);
  const rotatedSize = { width: picture.height, height: picture.width };
  const vertical = findBestSlope({ xs: ys, ys: xs.map((x) => picture.width - 1 - x) }, rotatedSize, maxSlope);
  const heights = [getUsualRowHeight(horizontal.rows), getUsualRowHeight(vertical.rows)] as const;
  // In a fixed-width font, letters also form columns. Comparing at the height of a line ignores the narrow gaps between
  // these columns.
  const rowStep = Math.max(2, Math.min(...heights));
  const isSideways = getContrast(vertical.rows, rowStep) > getContrast(horizontal.rows, rowStep);
  return {
    isSideways,
    slope: (isSideways ? vertical : horizontal).slope,
    lineHeight: heights[isSideways ? 1 : 0],
  };
}

/** The coordinates of the dark pixels. */
interface Ink {
  xs: Int32Array;
  ys: Int32Array;
}

/** Finds dark pixels that may belong to letters. Ruled lines, frames and the edge of the paper are longer. */
function findLetterPixels(picture: GrayImage): Ink {
  const { width, height, data } = picture;
  const background = removeInk(picture, 5).data;
  const isInk = new Uint8Array(data.length);
  for (let index = 0; index < data.length; index += 1)
    if (data[index]! < background[index]! * 0.8) isInk[index] = 1;
  const isLetter = isInk.slice();
  for (let y = 0; y < height; y += 1) removeLongRuns(isInk, isLetter, y * width, 1, width);
  for (let x = 0; x < width; x += 1) removeLongRuns(isInk, isLetter, x, width, height);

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

function removeLongRuns(
  isInk: Uint8Array,
  isLetter: Uint8Array,
  start: number,
  step: number,
  length: number,
) {
  let run = 0;
  for (let n = 0; n <= length; n += 1) {
    if (n < length && isInk[start + n * step]) {
      run += 1;
      continue;
    }
    if (run > MAX_STROKE_LENGTH)
      for (let back = 1; back <= run; back += 1) isLetter[start + (n - back) * step] = 0;
    run = 0;
  }
}

/**
 * Projects the text onto rows at different angles. At the correct angle, the contrast between the dark rows and the
 * light gaps is highest.
 */
function findBestSlope(ink: Ink, size: ImageSize, maxSlope: number) {
  let best = projectRows(ink, size, 0);
  const tryAngles = (from: number, to: number, step: number) => {
    for (let slope = from; slope <= to; slope += step) {
      const projection = projectRows(ink, size, slope);
      if (projection.contrast > best.contrast) best = projection;
    }
  };
  tryAngles(-maxSlope, maxSlope, 1);
  tryAngles(best.slope - 0.8, best.slope + 0.8, 0.2);
  return best;
}

function projectRows({ xs, ys }: Ink, { width, height }: ImageSize, slope: number) {
  const slopeRatio = Math.tan((slope * Math.PI) / 180);
  const maxShift = Math.ceil(width * Math.abs(slopeRatio));
  // The left and right half are projected separately, because lines on crumpled paper aren't straight over the whole
  // width.
  const rightHalfOffset = height + 2 * maxShift + 4;
  const shifts = Int32Array.from(
    { length: width },
    (_, x) => maxShift - Math.round(x * slopeRatio) + (x < width / 2 ? 0 : rightHalfOffset),
  );
  const rows = new Int32Array(2 * rightHalfOffset);
  for (let n = 0; n < xs.length; n += 1) rows[ys[n]! + shifts[xs[n]!]!]! += 1;
  return { slope, contrast: getContrast(rows, 2), rows };
}

/** Sums up how much each group of `rowStep` rows differs from the previous one. */
function getContrast(rows: Int32Array, rowStep: number): number {
  let contrast = 0;
  let difference = 0;
  const countAt = (n: number) => rows[n] ?? 0;
  for (let n = 0; n < rows.length + rowStep; n += 1) {
    difference += countAt(n) - 2 * countAt(n - rowStep) + countAt(n - 2 * rowStep);
    contrast += difference ** 2;
  }
  return contrast;
}

/** The median height of the lines of text. */
function getUsualRowHeight(rows: Int32Array): number {
  const filledRows = [...rows].filter((count) => count > 0).sort((a, b) => a - b);
  const minCount = (filledRows[Math.floor(filledRows.length / 2)] ?? 0) * 0.5;
  const runs: number[] = [];
  let run = 0;
  for (const count of rows) {
    if (count > minCount) run += 1;
    else if (run > 0) {
      // Ruled lines and rows of dashes are thinner than any letter.
      if (run > 2) runs.push(run);
      run = 0;
    }
  }
  return runs.sort((a, b) => a - b)[Math.floor(runs.length / 2)] ?? 0;
}

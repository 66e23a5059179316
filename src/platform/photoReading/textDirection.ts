import type { ImageSize } from '../images';
import { type GrayImage, removeInk } from './grayImage';

/** The longest stroke of a letter, in pixels. */
const MAX_STROKE_LENGTH = 40;

export interface TextDirection {
  /** True if the lines of text are vertical, because the photo is rotated. */
  isSideways: boolean;
  /** The slope of the text lines in degrees. 0 means that they are horizontal. */
  slope: number;
  /** The usual height of a line of text in pixels. */
  lineHeight: number;
}

/** Finds the direction of the text in a picture. */
export function findTextDirection(picture: GrayImage, maxSlope: number): TextDirection {
  const { xPositions, yPositions } = findLetterPixels(picture);
  const horizontalProjection = findBestSlope({ xPositions, yPositions }, picture, maxSlope);
  const rotatedSize = { width: picture.height, height: picture.width };
  const verticalProjection = findBestSlope(
    { xPositions: yPositions, yPositions: xPositions.map((x) => picture.width - 1 - x) },
    rotatedSize,
    maxSlope,
  );
  const rowHeights = [
    getUsualRowHeight(horizontalProjection.pixelsPerRow),
    getUsualRowHeight(verticalProjection.pixelsPerRow),
  ] as const;
  // The smallest height of a text line, but at least 2 pixels.
  const rowStep = Math.max(2, Math.min(...rowHeights));
  const isSideways =
    getContrast(verticalProjection.pixelsPerRow, rowStep) >
    getContrast(horizontalProjection.pixelsPerRow, rowStep);
  return {
    isSideways,
    slope: (isSideways ? verticalProjection : horizontalProjection).slope,
    lineHeight: rowHeights[isSideways ? 1 : 0],
  };
}

/** The x and y coordinates of the dark pixels. */
interface DarkPixels {
  xPositions: Int32Array;
  yPositions: Int32Array;
}

/** Finds the dark pixels that belong to letters. */
function findLetterPixels(picture: GrayImage): DarkPixels {
  const { width, height, data } = picture;
  const background = removeInk(picture, 5).data;
  const inkMask = new Uint8Array(data.length);
  for (let index = 0; index < data.length; index += 1)
    if (data[index]! < background[index]! * 0.8) inkMask[index] = 1;
  const letterMask = inkMask.slice();
  for (let y = 0; y < height; y += 1) removeLongLines(inkMask, letterMask, y * width, 1, width);
  for (let x = 0; x < width; x += 1) removeLongLines(inkMask, letterMask, x, width, height);

  const xPositions = new Int32Array(data.length);
  const yPositions = new Int32Array(data.length);
  let count = 0;
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      if (!letterMask[y * width + x]) continue;
      xPositions[count] = x;
      yPositions[count] = y;
      count += 1;
    }
  }
  return { xPositions: xPositions.subarray(0, count), yPositions: yPositions.subarray(0, count) };
}

function removeLongLines(
  inkMask: Uint8Array,
  letterMask: Uint8Array,
  start: number,
  step: number,
  length: number,
) {
  let runLength = 0;
  for (let n = 0; n <= length; n += 1) {
    if (n < length && inkMask[start + n * step]) {
      runLength += 1;
      continue;
    }
    if (runLength > MAX_STROKE_LENGTH)
      for (let stepsBack = 1; stepsBack <= runLength; stepsBack += 1)
        letterMask[start + (n - stepsBack) * step] = 0;
    runLength = 0;
  }
}

/** Tries different slopes and returns the one that fits the lines of text best. */
function findBestSlope(darkPixels: DarkPixels, size: ImageSize, maxSlope: number) {
  let bestProjection = countPixelsPerRow(darkPixels, size, 0);
  const trySlopes = (from: number, to: number, step: number) => {
    for (let slope = from; slope <= to; slope += step) {
      const projection = countPixelsPerRow(darkPixels, size, slope);
      if (projection.contrast > bestProjection.contrast) bestProjection = projection;
    }
  };
  trySlopes(-maxSlope, maxSlope, 1);
  trySlopes(bestProjection.slope - 0.8, bestProjection.slope + 0.8, 0.2);
  return bestProjection;
}

function countPixelsPerRow(
  { xPositions, yPositions }: DarkPixels,
  { width, height }: ImageSize,
  slope: number,
) {
  const slopeRatio = Math.tan((slope * Math.PI) / 180);
  const maxShift = Math.ceil(width * Math.abs(slopeRatio));
  // The left and right half of the page are counted separately.
  const rightHalfOffset = height + 2 * maxShift + 4;
  const rowShiftByColumn = Int32Array.from(
    { length: width },
    (_, x) => maxShift - Math.round(x * slopeRatio) + (x < width / 2 ? 0 : rightHalfOffset),
  );
  const pixelsPerRow = new Int32Array(2 * rightHalfOffset);
  for (let n = 0; n < xPositions.length; n += 1)
    pixelsPerRow[yPositions[n]! + rowShiftByColumn[xPositions[n]!]!]! += 1;
  return { slope, contrast: getContrast(pixelsPerRow, 2), pixelsPerRow };
}

/** Returns a high value if the rows contain very different numbers of dark pixels. */
function getContrast(pixelsPerRow: Int32Array, rowStep: number): number {
  let contrast = 0;
  let difference = 0;
  const getPixelCount = (n: number) => pixelsPerRow[n] ?? 0;
  for (let n = 0; n < pixelsPerRow.length + rowStep; n += 1) {
    difference += getPixelCount(n) - 2 * getPixelCount(n - rowStep) + getPixelCount(n - 2 * rowStep);
    contrast += difference ** 2;
  }
  return contrast;
}

/** Returns the usual height of a line of text in pixels. */
function getUsualRowHeight(pixelsPerRow: Int32Array): number {
  const filledRows = [...pixelsPerRow].filter((count) => count > 0).sort((a, b) => a - b);
  const minPixelCount = (filledRows[Math.floor(filledRows.length / 2)] ?? 0) * 0.5;
  const runLengths: number[] = [];
  let runLength = 0;
  for (const count of pixelsPerRow) {
    if (count > minPixelCount) runLength += 1;
    else if (runLength > 0) {
      // Ignores straight lines, which are thinner than letters.
      if (runLength > 2) runLengths.push(runLength);
      runLength = 0;
    }
  }
  return runLengths.sort((a, b) => a - b)[Math.floor(runLengths.length / 2)] ?? 0;
}

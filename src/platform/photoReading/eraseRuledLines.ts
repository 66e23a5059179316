import type { GrayImage } from './grayImage';

/** Only pixels that are darker than this value can belong to a line. */
const FAINT_INK_THRESHOLD = 170;
/** The edge of a printed line is blurred. This is its width in pixels. */
const LINE_EDGE_WIDTH = 2;

/** Removes long straight lines from a page, because text recognition mistakes them for letters. */
export function eraseRuledLines(page: GrayImage, textHeight: number): GrayImage {
  const { width, height, data } = page;
  const cleanedData = data.slice();
  const stepsAcrossLines = findRuledLines(page, textHeight * 4);
  /** True if a letter touches the line at this pixel. */
  const touchesText = (index: number, step: number) => {
    let lineEnd = index;
    for (let n = 0; stepsAcrossLines[lineEnd]; n += 1, lineEnd += step) if (n > textHeight) return false;
    return data[lineEnd]! < FAINT_INK_THRESHOLD && data[lineEnd + step]! < FAINT_INK_THRESHOLD;
  };
  for (let index = 0; index < data.length; index += 1) {
    const stepAcross = stepsAcrossLines[index]!;
    if (!stepAcross || touchesText(index, stepAcross) || touchesText(index, -stepAcross)) continue;
    cleanedData[index] = 255;
    for (const step of [stepAcross, -stepAcross]) {
      // Erases the line's blurred edge, but no letters.
      for (
        let n = 1;
        n <= LINE_EDGE_WIDTH && data[index + n * step]! >= data[index + (n - 1) * step]!;
        n += 1
      ) {
        cleanedData[index + n * step] = 255;
      }
    }
  }
  return { width, height, data: cleanedData };
}

/** Finds the pixels that belong to straight lines. All other pixels have the value 0 in the result. */
function findRuledLines({ width, height, data }: GrayImage, minLength: number): Uint16Array {
  const stepsAcrossLines = new Uint16Array(data.length);
  const markLine = (end: number, length: number, stepAlong: number, stepAcross: number) => {
    if (length < minLength || !isThinLine(data, end, length, stepAlong, stepAcross)) return;
    for (let n = 1; n <= length; n += 1) stepsAcrossLines[end - n * stepAlong] = stepAcross;
  };
  const verticalRunLengths = new Uint16Array(width);
  for (let y = 0, index = 0; y < height; y += 1) {
    let horizontalRunLength = 0;
    for (let x = 0; x < width; x += 1, index += 1) {
      if (data[index]! < FAINT_INK_THRESHOLD) {
        horizontalRunLength += 1;
        verticalRunLengths[x]! += 1;
        continue;
      }
      if (horizontalRunLength) markLine(index, horizontalRunLength, 1, width);
      if (verticalRunLengths[x]) markLine(index, verticalRunLengths[x]!, width, 1);
      horizontalRunLength = 0;
      verticalRunLengths[x] = 0;
    }
    markLine(index, horizontalRunLength, 1, width);
  }
  for (let x = 0; x < width; x += 1) markLine(height * width + x, verticalRunLengths[x]!, width, 1);
  return stepsAcrossLines;
}

/** True if the line is thin. Thick lines are probably parts of large letters. */
function isThinLine(
  data: Uint8Array,
  end: number,
  length: number,
  stepAlong: number,
  stepAcross: number,
): boolean {
  const maxThickness = length / 8;
  let [thinCount, checkedCount] = [0, 0];
  for (let n = 1; n <= length; n += 4, checkedCount += 1) {
    const index = end - n * stepAlong;
    let thickness = 1;
    for (const step of [stepAcross, -stepAcross]) {
      for (
        let neighborIndex = index + step;
        thickness <= maxThickness && data[neighborIndex]! < FAINT_INK_THRESHOLD;
        neighborIndex += step
      )
        thickness += 1;
    }
    if (thickness <= maxThickness) thinCount += 1;
  }
  return thinCount > checkedCount / 2;
}

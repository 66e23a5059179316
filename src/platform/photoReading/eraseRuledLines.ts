import type { GrayImage } from './grayImage';

/** Pixels darker than this can belong to a ruled line, or to a row of dashes that has blurred into a line. */
const FAINT_INK_THRESHOLD = 170;
/** The width of a line's blurred edge, in pixels. */
const EDGE_WIDTH = 2;

/**
 * Erases long straight lines, because text recognition mistakes them for letters or misses text between them. Parts
 * that touch text stay.
 */
export function eraseRuledLines(page: GrayImage, textHeight: number): GrayImage {
  const { width, height, data } = page;
  const cleaned = data.slice();
  const stepAcross = findRuledLines(page, textHeight * 4);
  /** True if there is ink beyond the line and its blurred edge, so a letter touches the line. */
  const touchesText = (index: number, step: number) => {
    let end = index;
    for (let n = 0; stepAcross[end]; n += 1, end += step) if (n > textHeight) return false;
    return data[end]! < FAINT_INK_THRESHOLD && data[end + step]! < FAINT_INK_THRESHOLD;
  };
  for (let index = 0; index < data.length; index += 1) {
    const across = stepAcross[index]!;
    if (!across || touchesText(index, across) || touchesText(index, -across)) continue;
    cleaned[index] = 255;
    for (const step of [across, -across]) {
      // Stops where the next letter begins.
      for (let n = 1; n <= EDGE_WIDTH && data[index + n * step]! >= data[index + (n - 1) * step]!; n += 1) {
        cleaned[index + n * step] = 255;
      }
    }
  }
  return { width, height, data: cleaned };
}

/**
 * For each pixel of a ruled line, the index step that leads across the line: `width` for a horizontal line, 1 for a
 * vertical one. All other pixels are 0.
 */
function findRuledLines({ width, height, data }: GrayImage, minLength: number): Uint16Array {
  const stepAcross = new Uint16Array(data.length);
  const markLine = (end: number, length: number, along: number, across: number) => {
    if (length < minLength || !isThin(data, end, length, along, across)) return;
    for (let n = 1; n <= length; n += 1) stepAcross[end - n * along] = across;
  };
  const verticalRuns = new Uint16Array(width);
  for (let y = 0, index = 0; y < height; y += 1) {
    let horizontalRun = 0;
    for (let x = 0; x < width; x += 1, index += 1) {
      if (data[index]! < FAINT_INK_THRESHOLD) {
        horizontalRun += 1;
        verticalRuns[x]! += 1;
        continue;
      }
      if (horizontalRun) markLine(index, horizontalRun, 1, width);
      if (verticalRuns[x]) markLine(index, verticalRuns[x]!, width, 1);
      horizontalRun = 0;
      verticalRuns[x] = 0;
    }
    markLine(index, horizontalRun, 1, width);
  }
  for (let x = 0; x < width; x += 1) markLine(height * width + x, verticalRuns[x]!, width, 1);
  return stepAcross;
}

/** The strokes of large letters can be as long as a ruled line, but they are thicker. */
function isThin(data: Uint8Array, end: number, length: number, along: number, across: number): boolean {
  const maxThickness = length / 8;
  let [thinCount, checkedCount] = [0, 0];
  for (let n = 1; n <= length; n += 4, checkedCount += 1) {
    const index = end - n * along;
    let thickness = 1;
    for (const step of [across, -across]) {
      for (
        let neighbor = index + step;
        thickness <= maxThickness && data[neighbor]! < FAINT_INK_THRESHOLD;
        neighbor += step
      )
        thickness += 1;
    }
    if (thickness <= maxThickness) thinCount += 1;
  }
  return thinCount > checkedCount / 2;
}

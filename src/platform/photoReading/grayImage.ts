/** A grayscale picture. Each byte of `data` is a pixel: 0 is black, 255 is white. */
export interface GrayImage {
  width: number;
  height: number;
  data: Uint8Array;
}

/** Pixels that are darker than this value are ink. */
export const INK_THRESHOLD = 140;

/**
 * The caller provides `gray`, which needs one byte for every four in `data`. The fourth byte of
 * each pixel, its opacity, is ignored.
 */
export function convertToGray({ data }: ImageData, gray: Uint8Array): void {
  for (let index = 0, sourceIndex = 0; sourceIndex < data.length; index += 1, sourceIndex += 4) {
    // The weights add up to 256, so shifting by 8 bits brings the sum back to 0–255: white gives
    // 255 and pure red gives 255 * 77 >> 8 = 76.
    gray[index] = (data[sourceIndex]! * 77 + data[sourceIndex + 1]! * 151 + data[sourceIndex + 2]! * 28) >> 8;
  }
}

/** Makes the picture smaller by the given factor. */
export function shrink({ width, height, data }: GrayImage, factor: number): GrayImage {
  // Rounding down leaves out the columns and rows that don't fill a whole block: with a width of
  // 10 and a factor of 3, the tenth column is dropped. The factor must be a whole number, because
  // it is used to calculate array indexes.
  const smallSize = { width: Math.floor(width / factor), height: Math.floor(height / factor) };
  const averageBrightness = new Uint8Array(smallSize.width * smallSize.height);
  for (let y = 0; y < smallSize.height; y += 1) {
    for (let x = 0; x < smallSize.width; x += 1) {
      let sum = 0;
      for (let dy = 0; dy < factor; dy += 1) {
        const rowStart = (y * factor + dy) * width + x * factor;
        for (let dx = 0; dx < factor; dx += 1) sum += data[rowStart + dx]!;
      }
      averageBrightness[y * smallSize.width + x] = sum / (factor * factor);
    }
  }
  return { ...smallSize, data: averageBrightness };
}

/** Removes thin dark marks, such as letters, from a picture. */
export function removeInk({ width, height, data }: GrayImage, radius: number): GrayImage {
  const cleanedRows = new Uint8Array(data.length);
  const result = new Uint8Array(data.length);
  // The rows are cleaned first and the columns of that result second, so a mark disappears if it
  // is at most 2 * radius pixels thick in either direction. A long horizontal line survives the
  // first pass but not the second.
  const removeMarksInRow = createMarkRemover(width, radius);
  const removeMarksInColumn = createMarkRemover(height, radius);
  for (let y = 0; y < height; y += 1) removeMarksInRow(data, cleanedRows, y * width, 1);
  for (let x = 0; x < width; x += 1) removeMarksInColumn(cleanedRows, result, x, width);
  return { width, height, data: result };
}

/** Creates a function that removes narrow dark marks from a row of pixels. */
function createMarkRemover(length: number, radius: number) {
  // Each filter pass leaves `radius` pixels at both ends unfiltered. Two passes need twice that,
  // so that the pixels copied back depend only on complete windows.
  const padding = 2 * radius;
  // This buffer is reused for every row or column, so each call must refill all of it, padding
  // included.
  const pixelLine = new Uint8Array(length + 2 * padding);
  const applyMaximumFilter = createMaximumFilter(pixelLine.length, radius);
  const invertLine = () => {
    for (let n = 0; n < pixelLine.length; n += 1) pixelLine[n] = 255 - pixelLine[n]!;
  };
  return (from: Uint8Array, to: Uint8Array, start: number, step: number) => {
    for (let n = 0; n < length; n += 1) pixelLine[n + padding] = from[start + n * step]!;
    pixelLine.fill(pixelLine[padding]!, 0, padding);
    pixelLine.fill(pixelLine[padding + length - 1]!, padding + length);
    // Brightening closes narrow dark gaps, and the same filter on the inverted line then gives
    // wider marks their old size back. With radius 1, 200 40 200 becomes 200 200 200 and stays so,
    // while three dark pixels shrink to one and grow back to three.
    applyMaximumFilter(pixelLine);
    invertLine();
    applyMaximumFilter(pixelLine);
    for (let n = 0; n < length; n += 1) to[start + n * step] = 255 - pixelLine[n + padding]!;
  };
}

/** Creates a function that replaces each pixel with the brightest pixel nearby. */
function createMaximumFilter(length: number, radius: number) {
  const windowSize = 2 * radius + 1;
  const maxFromBlockStart = new Uint8Array(length);
  const maxFromBlockEnd = new Uint8Array(length);
  // The line is split into blocks as long as the window, so a window touches at most two blocks.
  // Its maximum is the larger of two stored values, whatever the radius. With radius 1 and pixels
  // 5 9 2 7 1 3, the window 9 2 7 compares 9 from the first block with 7 from the second.
  return (pixelLine: Uint8Array): void => {
    for (let n = 0, maxBrightness = 0; n < length; n += 1) {
      const brightness = pixelLine[n]!;
      if (n % windowSize === 0 || brightness > maxBrightness) maxBrightness = brightness;
      maxFromBlockStart[n] = maxBrightness;
    }
    for (let n = length - 1, maxBrightness = 0; n >= 0; n -= 1) {
      const brightness = pixelLine[n]!;
      if (n % windowSize === windowSize - 1 || brightness > maxBrightness) maxBrightness = brightness;
      maxFromBlockEnd[n] = maxBrightness;
    }
    // Overwriting the line is possible here because both tables are already complete.
    for (let n = radius; n < length - radius; n += 1) {
      pixelLine[n] = Math.max(maxFromBlockEnd[n - radius]!, maxFromBlockStart[n + radius]!);
    }
  };
}

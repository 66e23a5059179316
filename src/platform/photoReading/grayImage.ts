/** A grayscale picture. Each byte of `data` is a pixel: 0 is black, 255 is white. */
export interface GrayImage {
  width: number;
  height: number;
  data: Uint8Array;
}

/** In an evenly lit page, pixels darker than this are ink. */
export const INK_THRESHOLD = 140;

export function convertToGray({ data }: ImageData, gray: Uint8Array): void {
  for (let index = 0, from = 0; from < data.length; index += 1, from += 4) {
    gray[index] = (data[from]! * 77 + data[from + 1]! * 151 + data[from + 2]! * 28) >> 8;
  }
}

/** Reduces each square of `size` pixels to one pixel with their average brightness. */
export function shrink({ width, height, data }: GrayImage, size: number): GrayImage {
  const small = { width: Math.floor(width / size), height: Math.floor(height / size) };
  const average = new Uint8Array(small.width * small.height);
  for (let y = 0; y < small.height; y += 1) {
    for (let x = 0; x < small.width; x += 1) {
      let sum = 0;
      for (let dy = 0; dy < size; dy += 1) {
        const row = (y * size + dy) * width + x * size;
        for (let dx = 0; dx < size; dx += 1) sum += data[row + dx]!;
      }
      average[y * small.width + x] = sum / (size * size);
    }
  }
  return { ...small, data: average };
}

/** Removes text from the picture: marks up to twice `radius` thick get the brightness of their surroundings. */
export function removeInk({ width, height, data }: GrayImage, radius: number): GrayImage {
  const rows = new Uint8Array(data.length);
  const result = new Uint8Array(data.length);
  const closeGapsInRow = createGapCloser(width, radius);
  const closeGapsInColumn = createGapCloser(height, radius);
  for (let y = 0; y < height; y += 1) closeGapsInRow(data, rows, y * width, 1);
  for (let x = 0; x < width; x += 1) closeGapsInColumn(rows, result, x, width);
  return { width, height, data: result };
}

/**
 * Removes dark marks that are narrower than the window (morphological closing: first the maximum, then the minimum of
 * the neighbors).
 */
function createGapCloser(length: number, radius: number) {
  const pad = 2 * radius;
  const line = new Uint8Array(length + 2 * pad);
  const spreadLight = createLightSpreader(line.length, radius);
  const invert = () => {
    for (let n = 0; n < line.length; n += 1) line[n] = 255 - line[n]!;
  };
  return (from: Uint8Array, to: Uint8Array, start: number, step: number) => {
    for (let n = 0; n < length; n += 1) line[n + pad] = from[start + n * step]!;
    line.fill(line[pad]!, 0, pad);
    line.fill(line[pad + length - 1]!, pad + length);
    spreadLight(line);
    invert();
    spreadLight(line);
    for (let n = 0; n < length; n += 1) to[start + n * step] = 255 - line[n + pad]!;
  };
}

/**
 * Replaces each pixel of a line by the brightest one within `radius`, except near the ends. To do this quickly, the
 * line is divided into blocks of the window's size. The maximum of a window is then the higher of two values: the
 * maximum at the end of one block, and that at the start of the next.
 */
function createLightSpreader(length: number, radius: number) {
  const size = 2 * radius + 1;
  const fromStart = new Uint8Array(length);
  const fromEnd = new Uint8Array(length);
  return (line: Uint8Array): void => {
    for (let n = 0, highest = 0; n < length; n += 1) {
      const brightness = line[n]!;
      if (n % size === 0 || brightness > highest) highest = brightness;
      fromStart[n] = highest;
    }
    for (let n = length - 1, highest = 0; n >= 0; n -= 1) {
      const brightness = line[n]!;
      if (n % size === size - 1 || brightness > highest) highest = brightness;
      fromEnd[n] = highest;
    }
    for (let n = radius; n < length - radius; n += 1) {
      line[n] = Math.max(fromEnd[n - radius]!, fromStart[n + radius]!);
    }
  };
}

/** A picture in levels of grey: 0 is black, 255 white. */
export interface Grey {
  width: number;
  height: number;
  data: Uint8Array;
}

/** Darker pixels of an evenly lit page are print. */
export const INK = 140;

export function greyOf({ data }: ImageData, grey: Uint8Array): void {
  for (let at = 0, from = 0; from < data.length; at += 1, from += 4) {
    grey[at] = (data[from]! * 77 + data[from + 1]! * 151 + data[from + 2]! * 28) >> 8;
  }
}

/** Each square of `size` pixels as one, as light as they are together. */
export function smaller({ width, height, data }: Grey, size: number): Grey {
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

/** The picture without its print: marks up to twice `radius` thick take the light on either side of them. */
export function withoutInk({ width, height, data }: Grey, radius: number): Grey {
  const rows = new Uint8Array(data.length);
  const all = new Uint8Array(data.length);
  const alongRow = gapCloser(width, radius);
  const alongColumn = gapCloser(height, radius);
  for (let y = 0; y < height; y += 1) alongRow(data, rows, y * width, 1);
  for (let x = 0; x < width; x += 1) alongColumn(rows, all, x, width);
  return { width, height, data: all };
}

/** Spreads the light over the dark places of a line, then the dark over the light: only what filled a gap stays. */
function gapCloser(length: number, radius: number) {
  const pad = 2 * radius;
  const line = new Uint8Array(length + 2 * pad);
  const spread = lightSpreader(line.length, radius);
  const invert = () => {
    for (let n = 0; n < line.length; n += 1) line[n] = 255 - line[n]!;
  };
  return (from: Uint8Array, to: Uint8Array, start: number, step: number) => {
    for (let n = 0; n < length; n += 1) line[n + pad] = from[start + n * step]!;
    line.fill(line[pad]!, 0, pad);
    line.fill(line[pad + length - 1]!, pad + length);
    spread(line);
    invert();
    spread(line);
    for (let n = 0; n < length; n += 1) to[start + n * step] = 255 - line[n + pad]!;
  };
}

/**
 * Gives each pixel of a line the lightest one within `radius`, except near the ends. Blocks of the window's size carry
 * the lightest so far from both ends: any window is the better of two of these.
 */
function lightSpreader(length: number, radius: number) {
  const size = 2 * radius + 1;
  const fromStart = new Uint8Array(length);
  const fromEnd = new Uint8Array(length);
  return (line: Uint8Array): void => {
    for (let n = 0, best = 0; n < length; n += 1) {
      const light = line[n]!;
      if (n % size === 0 || light > best) best = light;
      fromStart[n] = best;
    }
    for (let n = length - 1, best = 0; n >= 0; n -= 1) {
      const light = line[n]!;
      if (n % size === size - 1 || light > best) best = light;
      fromEnd[n] = best;
    }
    for (let n = radius; n < length - radius; n += 1) {
      line[n] = Math.max(fromEnd[n - radius]!, fromStart[n + radius]!);
    }
  };
}

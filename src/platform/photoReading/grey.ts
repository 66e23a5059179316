/** A picture in levels of grey: 0 is black, 255 white. */
export interface Grey {
  width: number;
  height: number;
  data: Uint8Array;
}

export function greyOf({ width, height, data }: ImageData): Grey {
  const grey = new Uint8Array(width * height);
  for (let at = 0, from = 0; at < grey.length; at += 1, from += 4) {
    grey[at] = (data[from]! * 77 + data[from + 1]! * 151 + data[from + 2]! * 28) >> 8;
  }
  return { width, height, data: grey };
}

/** The picture without its print: dark marks up to `radius` pixels thick on either side take the light around them. */
export function withoutInk(picture: Grey, radius: number): Grey {
  const lightest = (a: number, b: number) => (a > b ? a : b);
  const darkest = (a: number, b: number) => (a < b ? a : b);
  return spread(spread(picture, radius, lightest), radius, darkest);
}

/** Each pixel takes the winner among its neighbours, first along the rows and then along the columns. */
function spread(
  { width, height, data }: Grey,
  radius: number,
  winner: (a: number, b: number) => number,
): Grey {
  const rows = new Uint8Array(data.length);
  const all = new Uint8Array(data.length);
  for (let y = 0; y < height; y += 1) spreadLine(data, rows, y * width, 1, width, radius, winner);
  for (let x = 0; x < width; x += 1) spreadLine(rows, all, x, width, height, radius, winner);
  return { width, height, data: all };
}

/** Blocks of the window's size, with the winner so far from both ends: any window is the better of two of these. */
function spreadLine(
  from: Uint8Array,
  to: Uint8Array,
  start: number,
  step: number,
  length: number,
  radius: number,
  winner: (a: number, b: number) => number,
): void {
  const size = 2 * radius + 1;
  const ahead = new Uint8Array(length);
  const behind = new Uint8Array(length);
  for (let n = 0; n < length; n += 1) {
    const value = from[start + n * step]!;
    ahead[n] = n % size === 0 ? value : winner(ahead[n - 1]!, value);
  }
  for (let n = length - 1; n >= 0; n -= 1) {
    const value = from[start + n * step]!;
    behind[n] = n === length - 1 || n % size === size - 1 ? value : winner(behind[n + 1]!, value);
  }
  for (let n = 0; n < length; n += 1) {
    const [first, last] = [Math.max(0, n - radius), Math.min(length - 1, n + radius)];
    to[start + n * step] = winner(behind[first]!, ahead[last]!);
  }
}

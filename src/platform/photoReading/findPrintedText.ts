import type { ImageSize } from '../images';
import type { Grey } from './grayImage';

/** Of a square, in pixels: about a letter. */
const SQUARE = 4;

/**
 * Where a picture (some 480 pixels) holds print: small dark marks on a lighter, even ground. Each square of the
 * picture becomes one pixel, 1 or 0.
 */
export function findPrint({ width, height, data }: Grey): Grey {
  const size = { width: Math.floor(width / SQUARE), height: Math.floor(height / SQUARE) };
  const squares = size.width * size.height;
  const forEachPixel = (look: (at: number, square: number) => void) => {
    for (let y = 1; y < size.height * SQUARE; y += 1) {
      const row = Math.floor(y / SQUARE) * size.width;
      for (let x = 1; x < size.width * SQUARE; x += 1) look(y * width + x, row + Math.floor(x / SQUARE));
    }
  };

  const lightest = new Uint8Array(squares);
  const darkest = new Uint8Array(squares).fill(255);
  forEachPixel((at, square) => {
    const light = data[at]!;
    if (light > lightest[square]!) lightest[square] = light;
    if (light < darkest[square]!) darkest[square] = light;
  });
  const paper = around(lightest, size, 1, Math.max);
  const ink = around(darkest, size, 1, Math.min);

  const blank = new Uint8Array(squares);
  const across = new Uint8Array(squares);
  const along = new Uint8Array(squares);
  forEachPixel((at, square) => {
    const [light, dark] = [paper[square]!, ink[square]!];
    // The grain of dark wood has less contrast than any ink.
    if (light - dark < Math.max(light, 140) / 4) return;
    const middle = (light + dark) / 2;
    const isDark = data[at]! < middle;
    if (data[at]! > light * 0.85) blank[square]! += 1;
    if (isDark !== data[at - 1]! < middle) across[square]! += 1;
    if (isDark !== data[at - width]! < middle) along[square]! += 1;
  });
  const [blanks, changesAcross, changesAlong] = [blank, across, along].map((counts) =>
    around(counts, size, 1, add),
  ) as [Uint16Array, Uint16Array, Uint16Array];
  const pixels = (3 * SQUARE) ** 2;
  // Half of it is blank paper. Letters begin and end both ways; grain, joints and stripes only one way.
  const isPrint = blanks.map((count, at) =>
    count > pixels / 2 && Math.min(changesAcross[at]!, changesAlong[at]!) > pixels / 20 ? 1 : 0,
  );
  // Print comes in rows: a third of what is around it is print too.
  const near = around(isPrint, size, 2, add);
  return { ...size, data: Uint8Array.from(near, (count) => (count > 8 ? 1 : 0)) };
}

const add = (a: number, b: number) => a + b;

/** Joins each value with those up to `radius` away, along the rows and then along the columns. */
function around(
  values: Uint8Array | Uint16Array,
  { width }: ImageSize,
  radius: number,
  join: (a: number, b: number) => number,
): Uint16Array {
  // A row's end has the next one's start beside it: that moves a mark on the rim, and costs nothing.
  const joinAlong = (from: Uint8Array | Uint16Array, step: number) => {
    const to = new Uint16Array(from.length);
    for (let at = radius * step; at < from.length - radius * step; at += 1) {
      let joined = from[at]!;
      for (let n = 1; n <= radius; n += 1)
        joined = join(join(joined, from[at - n * step]!), from[at + n * step]!);
      to[at] = joined;
    }
    return to;
  };
  return joinAlong(joinAlong(values, 1), width);
}

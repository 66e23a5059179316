import type { ImageSize } from '../images';
import type { GrayImage } from './grayImage';

/** The size of a square in pixels, about one letter. */
const SQUARE_SIZE = 4;

/**
 * Finds printed text in a picture (about 480 pixels): small dark marks on a lighter, even background. In the result,
 * each pixel stands for a square of the picture: 1 is text, 0 isn't.
 */
export function findPrintedText({ width, height, data }: GrayImage): GrayImage {
  const size = { width: Math.floor(width / SQUARE_SIZE), height: Math.floor(height / SQUARE_SIZE) };
  const squares = size.width * size.height;
  const forEachPixel = (callback: (index: number, square: number) => void) => {
    for (let y = 1; y < size.height * SQUARE_SIZE; y += 1) {
      const row = Math.floor(y / SQUARE_SIZE) * size.width;
      for (let x = 1; x < size.width * SQUARE_SIZE; x += 1)
        callback(y * width + x, row + Math.floor(x / SQUARE_SIZE));
    }
  };

  const lightest = new Uint8Array(squares);
  const darkest = new Uint8Array(squares).fill(255);
  forEachPixel((index, square) => {
    const brightness = data[index]!;
    if (brightness > lightest[square]!) lightest[square] = brightness;
    if (brightness < darkest[square]!) darkest[square] = brightness;
  });
  const lightestNearby = combineNearby(lightest, size, 1, Math.max);
  const darkestNearby = combineNearby(darkest, size, 1, Math.min);

  const blankCounts = new Uint8Array(squares);
  const horizontalChanges = new Uint8Array(squares);
  const verticalChanges = new Uint8Array(squares);
  forEachPixel((index, square) => {
    const [light, dark] = [lightestNearby[square]!, darkestNearby[square]!];
    // Skips areas with low contrast, such as the grain of dark wood.
    if (light - dark < Math.max(light, 140) / 4) return;
    const threshold = (light + dark) / 2;
    const isDark = data[index]! < threshold;
    if (data[index]! > light * 0.85) blankCounts[square]! += 1;
    if (isDark !== data[index - 1]! < threshold) horizontalChanges[square]! += 1;
    if (isDark !== data[index - width]! < threshold) verticalChanges[square]! += 1;
  });
  const [blankSums, horizontalSums, verticalSums] = [blankCounts, horizontalChanges, verticalChanges].map(
    (counts) => combineNearby(counts, size, 1, add),
  ) as [Uint16Array, Uint16Array, Uint16Array];
  const pixels = (3 * SQUARE_SIZE) ** 2;
  // More than half of a text area is blank paper. Letters change between dark and light in both directions, but wood
  // grain and stripes only in one.
  const isText = blankSums.map((count, index) =>
    count > pixels / 2 && Math.min(horizontalSums[index]!, verticalSums[index]!) > pixels / 20 ? 1 : 0,
  );
  // Text comes in rows, so about a third of the squares around it must be text too.
  const textSums = combineNearby(isText, size, 2, add);
  return { ...size, data: Uint8Array.from(textSums, (count) => (count > 8 ? 1 : 0)) };
}

const add = (a: number, b: number) => a + b;

/** Combines each value with its neighbors up to `radius` away, first along the rows, then along the columns. */
function combineNearby(
  values: Uint8Array | Uint16Array,
  { width }: ImageSize,
  radius: number,
  combine: (a: number, b: number) => number,
): Uint16Array {
  // In the array, the end of a row is next to the start of the following one. This changes some values at the border,
  // which doesn't matter.
  const combineAlong = (from: Uint8Array | Uint16Array, step: number) => {
    const to = new Uint16Array(from.length);
    for (let index = radius * step; index < from.length - radius * step; index += 1) {
      let combined = from[index]!;
      for (let n = 1; n <= radius; n += 1)
        combined = combine(combine(combined, from[index - n * step]!), from[index + n * step]!);
      to[index] = combined;
    }
    return to;
  };
  return combineAlong(combineAlong(values, 1), width);
}

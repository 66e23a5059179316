import type { ImageSize } from '../images';
import type { GrayImage } from './grayImage';

/** The picture is divided into squares with this width and height in pixels. */
const SQUARE_SIZE = 4;

/** Finds printed text in a picture. In the result, 1 means text and 0 means no text. */
export function findPrintedText({ width, height, data }: GrayImage): GrayImage {
  const gridSize = { width: Math.floor(width / SQUARE_SIZE), height: Math.floor(height / SQUARE_SIZE) };
  const squareCount = gridSize.width * gridSize.height;
  const forEachPixel = (callback: (index: number, square: number) => void) => {
    for (let y = 1; y < gridSize.height * SQUARE_SIZE; y += 1) {
      const rowStart = Math.floor(y / SQUARE_SIZE) * gridSize.width;
      for (let x = 1; x < gridSize.width * SQUARE_SIZE; x += 1)
        callback(y * width + x, rowStart + Math.floor(x / SQUARE_SIZE));
    }
  };

  const lightestPerSquare = new Uint8Array(squareCount);
  const darkestPerSquare = new Uint8Array(squareCount).fill(255);
  forEachPixel((index, square) => {
    const brightness = data[index]!;
    if (brightness > lightestPerSquare[square]!) lightestPerSquare[square] = brightness;
    if (brightness < darkestPerSquare[square]!) darkestPerSquare[square] = brightness;
  });
  const lightestNearby = combineWithNeighbors(lightestPerSquare, gridSize, 1, Math.max);
  const darkestNearby = combineWithNeighbors(darkestPerSquare, gridSize, 1, Math.min);

  const blankCounts = new Uint8Array(squareCount);
  const horizontalChanges = new Uint8Array(squareCount);
  const verticalChanges = new Uint8Array(squareCount);
  forEachPixel((index, square) => {
    const [light, dark] = [lightestNearby[square]!, darkestNearby[square]!];
    // Skips areas with low contrast, because they contain no text.
    if (light - dark < Math.max(light, 140) / 4) return;
    const threshold = (light + dark) / 2;
    const isDark = data[index]! < threshold;
    if (data[index]! > light * 0.85) blankCounts[square]! += 1;
    if (isDark !== data[index - 1]! < threshold) horizontalChanges[square]! += 1;
    if (isDark !== data[index - width]! < threshold) verticalChanges[square]! += 1;
  });
  const [blankSums, horizontalSums, verticalSums] = [blankCounts, horizontalChanges, verticalChanges].map(
    (counts) => combineWithNeighbors(counts, gridSize, 1, add),
  ) as [Uint16Array, Uint16Array, Uint16Array];
  const nearbyPixelCount = (3 * SQUARE_SIZE) ** 2;
  // Checks which squares look like text.
  const textSquares = blankSums.map((count, index) =>
    count > nearbyPixelCount / 2 &&
    Math.min(horizontalSums[index]!, verticalSums[index]!) > nearbyPixelCount / 20
      ? 1
      : 0,
  );
  // Counts the text squares nearby, because a single one is probably not text.
  const textSums = combineWithNeighbors(textSquares, gridSize, 2, add);
  return { ...gridSize, data: Uint8Array.from(textSums, (count) => (count > 8 ? 1 : 0)) };
}

const add = (a: number, b: number) => a + b;

/** Combines each value with the values around it, up to `radius` away. */
function combineWithNeighbors(
  values: Uint8Array | Uint16Array,
  { width }: ImageSize,
  radius: number,
  combine: (a: number, b: number) => number,
): Uint16Array {
  // Combines each value with its neighbors in one direction.
  const combineInDirection = (from: Uint8Array | Uint16Array, step: number) => {
    const result = new Uint16Array(from.length);
    for (let index = radius * step; index < from.length - radius * step; index += 1) {
      let combinedValue = from[index]!;
      for (let n = 1; n <= radius; n += 1)
        combinedValue = combine(combine(combinedValue, from[index - n * step]!), from[index + n * step]!);
      result[index] = combinedValue;
    }
    return result;
  };
  return combineInDirection(combineInDirection(values, 1), width);
}

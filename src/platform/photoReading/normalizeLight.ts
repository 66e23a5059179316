import { type GrayImage, removeInk } from './grayImage';

/** The brightness of the paper is measured in squares of this many pixels. */
const SQUARE_SIZE = 8;

/** Makes the paper white and the text dark everywhere, to remove shadows and strengthen faint ink. */
export function normalizeLight(picture: GrayImage): GrayImage {
  const { width, height, data } = picture;
  const paper = removeInk(getLightestPixels(picture), 2);
  const normalized = new Uint8Array(data.length);
  const counts = new Uint32Array(256);
  for (let y = 0, index = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE_SIZE) * paper.width;
    for (let x = 0; x < width; x += 1, index += 1) {
      const ratio = data[index]! / (paper.data[row + Math.floor(x / SQUARE_SIZE)]! + 1);
      const brightness = ratio < 1 ? Math.floor(ratio * 256) : 255;
      normalized[index] = brightness;
      counts[brightness]! += 1;
    }
  }
  return { width, height, data: stretchContrast(normalized, counts) };
}

/** At least 2% of the pixels are assumed to be ink. They become nearly black. */
function stretchContrast(data: Uint8Array, counts: Uint32Array): Uint8Array {
  let black = 0;
  for (let countedPixels = 0; black < 200 && countedPixels < data.length * 0.02; black += 1)
    countedPixels += counts[black]!;
  const white = 235;
  const levels = Uint8Array.from(counts, (_, level) =>
    Math.max(0, Math.min(255, ((level - black) * 255) / (white - black))),
  );
  for (let index = 0; index < data.length; index += 1) data[index] = levels[data[index]!]!;
  return data;
}

/** One pixel for each square: its brightest one, because that is the paper between the letters. */
function getLightestPixels({ width, height, data }: GrayImage): GrayImage {
  const small = { width: Math.ceil(width / SQUARE_SIZE), height: Math.ceil(height / SQUARE_SIZE) };
  const lightest = new Uint8Array(small.width * small.height);
  for (let y = 0, photoIndex = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE_SIZE) * small.width;
    for (let x = 0; x < width; x += 1, photoIndex += 1) {
      const index = row + Math.floor(x / SQUARE_SIZE);
      if (data[photoIndex]! > lightest[index]!) lightest[index] = data[photoIndex]!;
    }
  }
  return { ...small, data: lightest };
}

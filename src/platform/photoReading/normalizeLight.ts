import { type GrayImage, removeInk } from './grayImage';

/** The picture is divided into squares with this width and height in pixels. */
const SQUARE_SIZE = 8;

/** Makes the paper white and the text dark. This removes shadows. */
export function normalizeLight(picture: GrayImage): GrayImage {
  const { width, height, data } = picture;
  const paperBrightness = removeInk(getLightestPixels(picture), 2);
  const normalizedPixels = new Uint8Array(data.length);
  const brightnessCounts = new Uint32Array(256);
  for (let y = 0, index = 0; y < height; y += 1) {
    const rowStart = Math.floor(y / SQUARE_SIZE) * paperBrightness.width;
    for (let x = 0; x < width; x += 1, index += 1) {
      const brightnessRatio =
        data[index]! / (paperBrightness.data[rowStart + Math.floor(x / SQUARE_SIZE)]! + 1);
      const brightness = brightnessRatio < 1 ? Math.floor(brightnessRatio * 256) : 255;
      normalizedPixels[index] = brightness;
      brightnessCounts[brightness]! += 1;
    }
  }
  return { width, height, data: stretchContrast(normalizedPixels, brightnessCounts) };
}

/** Increases the contrast, so that faint text becomes darker. */
function stretchContrast(data: Uint8Array, brightnessCounts: Uint32Array): Uint8Array {
  let blackLevel = 0;
  for (let countedPixels = 0; blackLevel < 200 && countedPixels < data.length * 0.02; blackLevel += 1)
    countedPixels += brightnessCounts[blackLevel]!;
  const whiteLevel = 235;
  const newBrightnessByLevel = Uint8Array.from(brightnessCounts, (_, level) =>
    Math.max(0, Math.min(255, ((level - blackLevel) * 255) / (whiteLevel - blackLevel))),
  );
  for (let index = 0; index < data.length; index += 1) data[index] = newBrightnessByLevel[data[index]!]!;
  return data;
}

/** Divides the picture into squares, and returns the brightest pixel of each square. */
function getLightestPixels({ width, height, data }: GrayImage): GrayImage {
  const gridSize = { width: Math.ceil(width / SQUARE_SIZE), height: Math.ceil(height / SQUARE_SIZE) };
  const lightestPixels = new Uint8Array(gridSize.width * gridSize.height);
  for (let y = 0, photoIndex = 0; y < height; y += 1) {
    const rowStart = Math.floor(y / SQUARE_SIZE) * gridSize.width;
    for (let x = 0; x < width; x += 1, photoIndex += 1) {
      const index = rowStart + Math.floor(x / SQUARE_SIZE);
      if (data[photoIndex]! > lightestPixels[index]!) lightestPixels[index] = data[photoIndex]!;
    }
  }
  return { ...gridSize, data: lightestPixels };
}

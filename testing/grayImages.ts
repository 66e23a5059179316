import type { GrayImage } from '@/src/platform/photoReading/grayImage';

/**
 * Creates an image from text. Each "#" becomes a black square, and every other character a white square. `size` is the
 * width of a square in pixels.
 */
export function createImageFromText(text: string, size = 1): GrayImage {
  const rows = text.replace(/^\n/, '').split('\n');
  const width = Math.max(...rows.map((row) => row.length)) * size;
  return createImage(width, rows.length * size, (x, y) =>
    rows[Math.floor(y / size)]![Math.floor(x / size)] === '#' ? 0 : 255,
  );
}

export function convertImageToText({ width, height, data }: GrayImage): string {
  const rows = Array.from({ length: height }, (_, y) =>
    Array.from(data.subarray(y * width, (y + 1) * width), (brightness) =>
      brightness < 128 ? '#' : ' ',
    ).join(''),
  );
  return rows.map((row) => row.trimEnd()).join('\n');
}

export function createImage(
  width: number,
  height: number,
  getBrightness: (x: number, y: number) => number,
): GrayImage {
  const data = Uint8Array.from({ length: width * height }, (_, index) =>
    getBrightness(index % width, Math.floor(index / width)),
  );
  return { width, height, data };
}

/**
 * Creates an image of a printed sheet of paper on a darker table. `turned` is the rotation of the paper in degrees,
 * `table` the brightness of the table, and `letter` the width of a letter in pixels.
 */
export function drawPaperOnTable({
  turned = 0,
  table = 110,
  width = 300,
  height = 240,
  sheet = [120, 160],
  letter = 4,
}): GrayImage {
  const rotationRadians = (turned * Math.PI) / 180;
  return createImage(width, height, (pixelX, pixelY) => {
    const [dx, dy] = [pixelX - width / 2, pixelY - height / 2];
    const x = dx * Math.cos(rotationRadians) + dy * Math.sin(rotationRadians) + sheet[0]! / 2;
    const y = dy * Math.cos(rotationRadians) - dx * Math.sin(rotationRadians) + sheet[1]! / 2;
    if (x < 0 || y < 0 || x >= sheet[0]! || y >= sheet[1]!)
      return Math.min(table + ((pixelX * 7 + pixelY * 13) % 5) * 6, 255);
    // Uses different letter positions in each line, so that the letters don't look like columns.
    const lineIndex = Math.floor(y / letter / 4);
    const isInTextLine = y % (letter * 4) < letter * 2 && y > 10 && y < sheet[1]! - 10;
    const isLetter =
      x > 10 &&
      x < sheet[0]! - 10 - (lineIndex % 4) * 7 &&
      Math.sin(Math.floor(x / letter) * 129.7 + lineIndex * 78.2) > -0.4;
    return isInTextLine && isLetter ? 40 : 245;
  });
}

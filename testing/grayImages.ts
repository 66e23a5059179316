import type { Grey } from '@/src/platform/photoReading/grayImage';

/** A picture drawn as text: "#" is ink, everything else paper. Each sign becomes a square of `size` pixels. */
export function pictureOf(drawing: string, size = 1): Grey {
  const rows = drawing.replace(/^\n/, '').split('\n');
  const width = Math.max(...rows.map((row) => row.length)) * size;
  return paint(width, rows.length * size, (x, y) =>
    rows[Math.floor(y / size)]![Math.floor(x / size)] === '#' ? 0 : 255,
  );
}

export function drawingOf({ width, height, data }: Grey): string {
  const rows = Array.from({ length: height }, (_, y) =>
    Array.from(data.subarray(y * width, (y + 1) * width), (light) => (light < 128 ? '#' : ' ')).join(''),
  );
  return rows.map((row) => row.trimEnd()).join('\n');
}

export function paint(width: number, height: number, light: (x: number, y: number) => number): Grey {
  const data = Uint8Array.from({ length: width * height }, (_, at) =>
    light(at % width, Math.floor(at / width)),
  );
  return { width, height, data };
}

/**
 * A sheet with rows of print on a darker, speckled table. Its middle is the picture's; `turned` is clockwise,
 * in degrees; a `letter` is half as wide as high.
 */
export function sheetOnTable({
  turned = 0,
  table = 110,
  width = 300,
  height = 240,
  sheet = [120, 160],
  letter = 4,
}): Grey {
  const angle = (turned * Math.PI) / 180;
  return paint(width, height, (px, py) => {
    const [dx, dy] = [px - width / 2, py - height / 2];
    const x = dx * Math.cos(angle) + dy * Math.sin(angle) + sheet[0]! / 2;
    const y = dy * Math.cos(angle) - dx * Math.sin(angle) + sheet[1]! / 2;
    if (x < 0 || y < 0 || x >= sheet[0]! || y >= sheet[1]!)
      return Math.min(table + ((px * 7 + py * 13) % 5) * 6, 255);
    // Rows of different lengths that don't reach the rim, their letters nowhere below each other.
    const row = Math.floor(y / letter / 4);
    const isRow = y % (letter * 4) < letter * 2 && y > 10 && y < sheet[1]! - 10;
    const isLetter =
      x > 10 &&
      x < sheet[0]! - 10 - (row % 4) * 7 &&
      Math.sin(Math.floor(x / letter) * 129.7 + row * 78.2) > -0.4;
    return isRow && isLetter ? 40 : 245;
  });
}

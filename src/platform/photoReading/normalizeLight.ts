import { type Grey, withoutInk } from './grayImage';

/** Paper is looked for in squares of this many pixels. */
const SQUARE = 8;

/** Paper becomes white wherever it lies, and the print as dark as the darkest print: shadows and faint ink are gone. */
export function evenLight(picture: Grey): Grey {
  const { width, height, data } = picture;
  const paper = withoutInk(lightestSquares(picture), 2);
  const even = new Uint8Array(data.length);
  const counts = new Uint32Array(256);
  for (let y = 0, at = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE) * paper.width;
    for (let x = 0; x < width; x += 1, at += 1) {
      const share = data[at]! / (paper.data[row + Math.floor(x / SQUARE)]! + 1);
      const light = share < 1 ? Math.floor(share * 256) : 255;
      even[at] = light;
      counts[light]! += 1;
    }
  }
  return { width, height, data: stretch(even, counts) };
}

/** Two in a hundred pixels are surely print; the lightest of them becomes nearly black. */
function stretch(data: Uint8Array, counts: Uint32Array): Uint8Array {
  let black = 0;
  for (let seen = 0; black < 200 && seen < data.length * 0.02; black += 1) seen += counts[black]!;
  const white = 235;
  const levels = Uint8Array.from(counts, (_, level) =>
    Math.max(0, Math.min(255, ((level - black) * 255) / (white - black))),
  );
  for (let at = 0; at < data.length; at += 1) data[at] = levels[data[at]!]!;
  return data;
}

/** One pixel for each square: its lightest, since paper is what shows between the letters. */
function lightestSquares({ width, height, data }: Grey): Grey {
  const small = { width: Math.ceil(width / SQUARE), height: Math.ceil(height / SQUARE) };
  const lightest = new Uint8Array(small.width * small.height);
  for (let y = 0, from = 0; y < height; y += 1) {
    const row = Math.floor(y / SQUARE) * small.width;
    for (let x = 0; x < width; x += 1, from += 1) {
      const at = row + Math.floor(x / SQUARE);
      if (data[from]! > lightest[at]!) lightest[at] = data[from]!;
    }
  }
  return { ...small, data: lightest };
}

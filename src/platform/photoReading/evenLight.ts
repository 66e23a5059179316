import { type Grey, withoutInk } from './grey';

/** Paper becomes white wherever it lies, and the print as dark as the darkest print: shadows and faint ink are gone. */
export function evenLight(picture: Grey): Grey {
  const { width, height, data } = picture;
  const step = 8;
  const plain = withoutInk(smaller(picture, step), 6);
  const even = new Uint8Array(data.length);
  const counts = new Uint32Array(256);
  for (let y = 0; y < height; y += 1) {
    const row = Math.min(y / step, plain.height - 1);
    const top = Math.floor(row);
    const bottom = Math.min(top + 1, plain.height - 1);
    for (let x = 0; x < width; x += 1) {
      const column = Math.min(x / step, plain.width - 1);
      const left = Math.floor(column);
      const right = Math.min(left + 1, plain.width - 1);
      const [down, over] = [row - top, column - left];
      const paper =
        (plain.data[top * plain.width + left]! * (1 - over) + plain.data[top * plain.width + right]! * over) *
          (1 - down) +
        (plain.data[bottom * plain.width + left]! * (1 - over) +
          plain.data[bottom * plain.width + right]! * over) *
          down;
      const value = Math.min(255, (data[y * width + x]! * 255) / Math.max(paper, 1));
      even[y * width + x] = value;
      counts[even[y * width + x]!]! += 1;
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
  return data.map((level) => levels[level]!);
}

/** One pixel for each square of `step`: its lightest, since paper is what shows between the letters. */
function smaller({ width, height, data }: Grey, step: number): Grey {
  const small = { width: Math.ceil(width / step), height: Math.ceil(height / step) };
  const lightest = new Uint8Array(small.width * small.height);
  for (let y = 0; y < height; y += 1) {
    const row = Math.floor(y / step) * small.width;
    for (let x = 0; x < width; x += 1) {
      const at = row + Math.floor(x / step);
      const value = data[y * width + x]!;
      if (value > lightest[at]!) lightest[at] = value;
    }
  }
  return { ...small, data: lightest };
}

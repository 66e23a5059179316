import { type Grey, INK } from './grey';

/** Some tills print a dot into their zeros, which then read as 9, 8 or 6. No letter holds a mark of its own inside. */
export function emptyZeros({ width, height, data }: Grey, textHeight: number): Grey {
  const cleaned = data.slice();
  const seen = new Uint8Array(data.length);
  const spot = new Int32Array(data.length);
  const largest = textHeight * 0.35;
  const isEnclosed = (x: number, y: number) =>
    [-1, 1, -width, width].every((step) => {
      const at = y * width + x;
      let gone = 0;
      // Out of the spot, then over to the ring.
      while (gone < largest && data[at + gone * step]! < INK) gone += 1;
      const blank = gone;
      while (gone - blank < largest && data[at + gone * step]! >= INK) gone += 1;
      return gone - blank < largest;
    });
  for (let first = 0; first < data.length; first += 1) {
    if (seen[first] || data[first]! >= INK) continue;
    seen[first] = 1;
    spot[0] = first;
    let count = 1;
    let [left, right, bottom] = [width, 0, 0];
    for (let n = 0; n < count; n += 1) {
      const at = spot[n]!;
      const x = at % width;
      if (x < left) left = x;
      if (x > right) right = x;
      if (at > bottom) bottom = at;
      for (const next of [at - 1, at + 1, at - width, at + width]) {
        if (seen[next] === 0 && data[next]! < INK) {
          seen[next] = 1;
          spot[count] = next;
          count += 1;
        }
      }
    }
    const top = Math.floor(first / width);
    const under = Math.floor(bottom / width);
    if (right - left > largest || under - top > largest) continue;
    if (!isEnclosed((left + right) >> 1, (top + under) >> 1)) continue;
    for (let y = top - 2; y <= under + 2; y += 1)
      cleaned.fill(255, y * width + left - 2, y * width + right + 3);
  }
  return { width, height, data: cleaned };
}

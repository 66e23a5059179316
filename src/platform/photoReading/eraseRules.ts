import type { Grey } from './grey';

/** Whitens long straight lines, thin or dashed into one: a recogniser reads them as letters, or loses the table's cells. */
export function eraseRules(page: Grey, textHeight: number): Grey {
  const data = page.data.slice();
  const { width, height } = page;
  const least = textHeight * 4;
  for (let y = 0; y < height; y += 1) eraseRuns(page.data, data, y * width, 1, width, width, least);
  for (let x = 0; x < width; x += 1) eraseRuns(page.data, data, x, width, height, 1, least);
  return { width, height, data };
}

/** Along one row or column; `across` leads to the next one. */
function eraseRuns(
  from: Uint8Array,
  to: Uint8Array,
  start: number,
  step: number,
  length: number,
  across: number,
  least: number,
): void {
  let run = 0;
  for (let n = 0; n <= length; n += 1) {
    if (n < length && from[start + n * step]! < 170) {
      run += 1;
      continue;
    }
    if (run >= least) {
      for (let back = 1; back <= run; back += 1) {
        const at = start + (n - back) * step;
        // The blurred edges of the line go with it.
        for (const near of [at - 2 * across, at - across, at, at + across, at + 2 * across]) to[near] = 255;
      }
    }
    run = 0;
  }
}

import { type Grey, withoutInk } from './grey';

export interface TextDirection {
  /** The lines run from top to bottom, or from bottom to top. */
  sideways: boolean;
  /** How far they fall to the right (or, sideways, lean to the left), in degrees. */
  slope: number;
  /** Of a usual line, without the gap to the next one. */
  lineHeight: number;
}

/** Finds how the lines of print run in a small picture (some 600 pixels), up to `reach` degrees askew. */
export function textDirection(picture: Grey, reach: number): TextDirection {
  const ink = inkOf(picture);
  const across = steepest(ink, reach);
  const along = steepest(
    ink.map(({ x, y }) => ({ x: y, y: picture.width - x })),
    reach,
  );
  const sideways = along.contrast > across.contrast;
  const { slope, rows } = sideways ? along : across;
  return { sideways, slope, lineHeight: usualRun(rows) };
}

interface Spot {
  x: number;
  y: number;
}

/** Dark marks the size of letters: rules, frames and the rim of the paper are longer. */
function inkOf(picture: Grey): Spot[] {
  const { width, height, data } = picture;
  const plain = withoutInk(picture, 5).data;
  const isInk = Uint8Array.from(data, (light, at) => (light < plain[at]! * 0.8 ? 1 : 0));
  const isLetter = isInk.slice();
  const longest = 40;
  const dropLong = (start: number, step: number, count: number) => {
    let run = 0;
    for (let n = 0; n <= count; n += 1) {
      if (n < count && isInk[start + n * step]) run += 1;
      else {
        if (run > longest) for (let back = 1; back <= run; back += 1) isLetter[start + (n - back) * step] = 0;
        run = 0;
      }
    }
  };
  for (let y = 0; y < height; y += 1) dropLong(y * width, 1, width);
  for (let x = 0; x < width; x += 1) dropLong(x, width, height);
  const ink: Spot[] = [];
  for (let at = 0; at < data.length; at += 1) {
    if (isLetter[at]) ink.push({ x: at % width, y: Math.floor(at / width) });
  }
  return ink;
}

/** Looked at along its lines, print falls into dark rows and light gaps: the angle with the sharpest change wins. */
function steepest(ink: Spot[], reach: number): { slope: number; contrast: number; rows: Float64Array } {
  let best = lookAlong(ink, 0);
  const tryAngles = (from: number, to: number, step: number) => {
    for (let slope = from; slope <= to; slope += step) {
      const seen = lookAlong(ink, slope);
      if (seen.contrast > best.contrast) best = seen;
    }
  };
  tryAngles(-reach, reach, 1);
  tryAngles(best.slope - 0.8, best.slope + 0.8, 0.2);
  return best;
}

function lookAlong(ink: Spot[], slope: number) {
  const fall = Math.tan((slope * Math.PI) / 180);
  const offset = 1000;
  const rows = new Float64Array(3000);
  for (const { x, y } of ink) rows[Math.round(y - x * fall) + offset]! += 1;
  let contrast = 0;
  for (let n = 1; n < rows.length; n += 1) contrast += (rows[n]! - rows[n - 1]!) ** 2;
  return { slope, contrast, rows };
}

/** The middle length of the runs of rows that hold print. */
function usualRun(rows: Float64Array): number {
  const filled = [...rows].filter((count) => count > 0).sort((a, b) => a - b);
  const least = (filled[Math.floor(filled.length / 2)] ?? 0) * 0.5;
  const runs: number[] = [];
  let run = 0;
  for (const count of rows) {
    if (count > least) run += 1;
    else if (run > 0) {
      // Rules and rows of dashes are thinner than any letter.
      if (run > 2) runs.push(run);
      run = 0;
    }
  }
  return runs.sort((a, b) => a - b)[Math.floor(runs.length / 2)] ?? 0;
}

import { type Edge, findEdges, type Point } from './findEdges';
import { findPrint } from './findPrintedText';
import { type Grey, smaller, withoutInk } from './grayImage';

/** Clockwise from the corner nearest to the picture's top left. */
export type Corners = [Point, Point, Point, Point];

/**
 * Finds the sheet of paper in a small picture (some 480 pixels): four straight edges with light inside, around most of
 * the print and little else. Null when the whole picture is as good as any sheet in it.
 */
export function findPaper(picture: Grey): Corners | null {
  const small = smaller(picture, 2);
  const printIn = printCounter(findPrint(picture), small);
  let best: { corners: Corners; worth: number } | null = null;
  for (const sides of possibleSheets(findEdges(withoutInk(small, 2)))) {
    const corners = cornersOf(sides);
    if (!corners.every((corner) => isNear(corner, small))) continue;
    const clear = sides.reduce(
      (all, side, n) => all * Math.max(0, side.shows(corners[n]!, corners[(n + 1) % 4]!)),
      1,
    );
    const worthAtMost = Math.sqrt(clear);
    if (worthAtMost <= (best?.worth ?? 0)) continue;
    // A shadow's edge may be clearer than the paper's, but it cuts print off; the table's holds much that is none.
    const { ofAll, ofSheet } = printIn(corners);
    const worth = worthAtMost * ofAll * Math.sqrt(ofAll * ofSheet);
    if (worth > (best?.worth ?? 0)) best = { corners, worth };
  }
  if (!best || areaOf(best.corners) > small.width * small.height * 0.95) return null;
  return fromTopLeft(best.corners.map(({ x, y }) => ({ x: x * 2, y: y * 2 })) as Corners);
}

type Sides = [Edge, Edge, Edge, Edge];

/** Edges that may be the sides of one sheet, clockwise: two pairs that face each other, about square to one another. */
function possibleSheets(edges: Edge[]): Sides[] {
  const pairs = edges.flatMap((edge, n) =>
    edges.slice(n + 1).flatMap((other) => (isFacing(edge, other) ? [[edge, other] as const] : [])),
  );
  return pairs.flatMap(([a, c], n) =>
    pairs.slice(n + 1).flatMap(([b, d]): Sides[] => {
      const turn = a.right * b.down - a.down * b.right;
      return Math.abs(turn) < 0.94 ? [] : [turn > 0 ? [a, b, c, d] : [a, d, c, b]];
    }),
  );
}

/** Light lies between them, and room for a few lines of print. */
const isFacing = (a: Edge, b: Edge) => a.right * b.right + a.down * b.down < -0.9 && a.far + b.far < -20;

/** Where each side begins. */
const cornersOf = (sides: Sides) => sides.map((side, n) => crossing(sides[(n + 3) % 4]!, side)) as Corners;

function crossing(a: Edge, b: Edge): Point {
  const across = a.right * b.down - b.right * a.down;
  return {
    x: (a.far * b.down - b.far * a.down) / across,
    y: (a.right * b.far - b.right * a.far) / across,
  };
}

/** A corner of the paper may lie a little outside the photo. */
const isNear = ({ x, y }: Point, { width, height }: Grey) =>
  Math.abs(x / width - 0.5) < 0.6 && Math.abs(y / height - 0.5) < 0.6;

/** Tells how much of all print a sheet holds, and how much of the sheet is print. */
function printCounter({ width, height, data }: Grey, picture: Grey) {
  const scale = Math.round(picture.width / width);
  // Summed up along each row, so that any part of it is told by its ends.
  const sums = new Float32Array((width + 1) * height);
  let all = 0;
  for (let y = 0; y < height; y += 1) {
    const start = y * (width + 1);
    for (let x = 0; x < width; x += 1) {
      // People aim at what they mean: another receipt lies further from the middle.
      const away = ((2 * x) / width - 1) ** 2 + ((2 * y) / height - 1) ** 2;
      sums[start + x + 1] = sums[start + x]! + data[y * width + x]! * (1 - away / 2);
    }
    all += sums[start + width]!;
  }
  return (corners: Corners) => {
    let count = 0;
    for (let row = 0; row < height; row += 1) {
      const [left, right] = rowOf(corners, (row + 0.5) * scale);
      const sumTo = (x: number) =>
        sums[row * (width + 1) + Math.max(0, Math.min(Math.round(x / scale), width))]!;
      if (left < right) count += sumTo(right) - sumTo(left);
    }
    return { ofAll: all && count / all, ofSheet: (count * scale ** 2) / areaOf(corners) };
  };
}

/** From where to where a sheet reaches at one height. */
function rowOf(corners: Corners, y: number): [left: number, right: number] {
  let [left, right] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let n = 0; n < 4; n += 1) {
    const [a, b] = [corners[n]!, corners[(n + 1) % 4]!];
    if (a.y < y === b.y < y) continue;
    const x = a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y);
    left = Math.min(left, x);
    right = Math.max(right, x);
  }
  return [left, right];
}

const areaOf = (corners: Corners) =>
  Math.abs(
    corners.reduce((sum, { x, y }, n) => {
      const next = corners[(n + 1) % 4]!;
      return sum + x * next.y - next.x * y;
    }, 0),
  ) / 2;

function fromTopLeft(corners: Corners): Corners {
  const first = corners.reduce(
    (best, { x, y }, n) => (x + y < corners[best]!.x + corners[best]!.y ? n : best),
    0,
  );
  return corners.map((_, n) => corners[(first + n) % 4]!) as Corners;
}

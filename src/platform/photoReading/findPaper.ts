import { type Edge, findEdges, type Point } from './findEdges';
import { findPrintedText } from './findPrintedText';
import { type GrayImage, removeInk, shrink } from './grayImage';

/** The corners of the paper, clockwise from the top left. */
export type Corners = [Point, Point, Point, Point];

/**
 * Finds the paper in a small picture (about 480 pixels): four straight edges that are lighter inside, and that contain
 * most of the text and little else. Returns null if the paper fills the picture or isn't found.
 */
export function findPaper(picture: GrayImage): Corners | null {
  const small = shrink(picture, 2);
  const measureText = createTextMeasure(findPrintedText(picture), small);
  let best: { corners: Corners; score: number } | null = null;
  for (const sides of findPossibleSheets(findEdges(removeInk(small, 2)))) {
    const corners = getCorners(sides);
    if (!corners.every((corner) => isNearPhoto(corner, small))) continue;
    const edgeContrast = sides.reduce(
      (product, side, n) => product * Math.max(0, side.getContrast(corners[n]!, corners[(n + 1) % 4]!)),
      1,
    );
    const maxScore = Math.sqrt(edgeContrast);
    if (maxScore <= (best?.score ?? 0)) continue;
    // The edge of a shadow can be clearer than that of the paper, but it cuts off text. The edge of the table contains
    // a lot besides text.
    const { fractionOfText, fractionOfSheet } = measureText(corners);
    const score = maxScore * fractionOfText * Math.sqrt(fractionOfText * fractionOfSheet);
    if (score > (best?.score ?? 0)) best = { corners, score };
  }
  if (!best || getArea(best.corners) > small.width * small.height * 0.95) return null;
  return startAtTopLeft(best.corners.map(({ x, y }) => ({ x: x * 2, y: y * 2 })) as Corners);
}

type Sides = [Edge, Edge, Edge, Edge];

/**
 * Combines edges that may be the four sides of one sheet, clockwise: two pairs of opposite sides, about perpendicular
 * to each other.
 */
function findPossibleSheets(edges: Edge[]): Sides[] {
  const pairs = edges.flatMap((edge, n) =>
    edges.slice(n + 1).flatMap((other) => (areOppositeSides(edge, other) ? [[edge, other] as const] : [])),
  );
  return pairs.flatMap(([a, c], n) =>
    pairs.slice(n + 1).flatMap(([b, d]): Sides[] => {
      const crossProduct = a.normalX * b.normalY - a.normalY * b.normalX;
      return Math.abs(crossProduct) < 0.94 ? [] : [crossProduct > 0 ? [a, b, c, d] : [a, d, c, b]];
    }),
  );
}

/** The area between the edges is lighter, and has room for a few lines of text. */
const areOppositeSides = (a: Edge, b: Edge) =>
  a.normalX * b.normalX + a.normalY * b.normalY < -0.9 && a.distance + b.distance < -20;

/** The corner where each side begins. */
const getCorners = (sides: Sides) =>
  sides.map((side, n) => getIntersection(sides[(n + 3) % 4]!, side)) as Corners;

function getIntersection(a: Edge, b: Edge): Point {
  const determinant = a.normalX * b.normalY - b.normalX * a.normalY;
  return {
    x: (a.distance * b.normalY - b.distance * a.normalY) / determinant,
    y: (a.normalX * b.distance - b.normalX * a.distance) / determinant,
  };
}

/** A corner of the paper may be slightly outside the photo. */
const isNearPhoto = ({ x, y }: Point, { width, height }: GrayImage) =>
  Math.abs(x / width - 0.5) < 0.6 && Math.abs(y / height - 0.5) < 0.6;

/** Measures how much of all text is inside a sheet, and how much of the sheet is covered by text. */
function createTextMeasure({ width, height, data }: GrayImage, picture: GrayImage) {
  const scale = Math.round(picture.width / width);
  // Prefix sums of each row, so that the text between any two points can be calculated quickly.
  const sums = new Float32Array((width + 1) * height);
  let totalText = 0;
  for (let y = 0; y < height; y += 1) {
    const start = y * (width + 1);
    for (let x = 0; x < width; x += 1) {
      // Text near the center counts more, because users aim at the receipt that they want to capture.
      const distanceFromCenter = ((2 * x) / width - 1) ** 2 + ((2 * y) / height - 1) ** 2;
      sums[start + x + 1] = sums[start + x]! + data[y * width + x]! * (1 - distanceFromCenter / 2);
    }
    totalText += sums[start + width]!;
  }
  return (corners: Corners) => {
    let textInSheet = 0;
    for (let row = 0; row < height; row += 1) {
      const [left, right] = getSheetSpan(corners, (row + 0.5) * scale);
      const sumTo = (x: number) =>
        sums[row * (width + 1) + Math.max(0, Math.min(Math.round(x / scale), width))]!;
      if (left < right) textInSheet += sumTo(right) - sumTo(left);
    }
    return {
      fractionOfText: totalText && textInSheet / totalText,
      fractionOfSheet: (textInSheet * scale ** 2) / getArea(corners),
    };
  };
}

/** The left and right end of a sheet at a given height. */
function getSheetSpan(corners: Corners, y: number): [left: number, right: number] {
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

const getArea = (corners: Corners) =>
  Math.abs(
    corners.reduce((sum, { x, y }, n) => {
      const next = corners[(n + 1) % 4]!;
      return sum + x * next.y - next.x * y;
    }, 0),
  ) / 2;

function startAtTopLeft(corners: Corners): Corners {
  const first = corners.reduce(
    (best, { x, y }, n) => (x + y < corners[best]!.x + corners[best]!.y ? n : best),
    0,
  );
  return corners.map((_, n) => corners[(first + n) % 4]!) as Corners;
}

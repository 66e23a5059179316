import { type Edge, findEdges, type Point } from './findEdges';
import { findPrintedText } from './findPrintedText';
import { type GrayImage, removeInk, shrink } from './grayImage';

/** The four corners of the paper, clockwise from the top left. */
export type Corners = [Point, Point, Point, Point];

/** Finds the corners of the paper in a picture. Returns null if no paper is found. */
export function findPaper(picture: GrayImage): Corners | null {
  const smallPicture = shrink(picture, 2);
  const measureTextInSheet = createTextMeasurer(findPrintedText(picture), smallPicture);
  let bestSheet: { corners: Corners; score: number } | null = null;
  for (const sides of findPossibleSheets(findEdges(removeInk(smallPicture, 2)))) {
    const corners = getCorners(sides);
    if (!corners.every((corner) => isNearPhoto(corner, smallPicture))) continue;
    const edgeContrast = sides.reduce(
      (product, side, n) => product * Math.max(0, side.getContrast(corners[n]!, corners[(n + 1) % 4]!)),
      1,
    );
    const maxScore = Math.sqrt(edgeContrast);
    if (maxScore <= (bestSheet?.score ?? 0)) continue;
    // Measures how much text the area contains, because the paper must contain most of the text.
    const { fractionOfText, fractionOfSheet } = measureTextInSheet(corners);
    const score = maxScore * fractionOfText * Math.sqrt(fractionOfText * fractionOfSheet);
    if (score > (bestSheet?.score ?? 0)) bestSheet = { corners, score };
  }
  if (!bestSheet || getArea(bestSheet.corners) > smallPicture.width * smallPicture.height * 0.95) return null;
  return putTopLeftCornerFirst(bestSheet.corners.map(({ x, y }) => ({ x: x * 2, y: y * 2 })) as Corners);
}

type Sides = [Edge, Edge, Edge, Edge];

/** Returns all groups of four edges that almost form a rectangle. */
function findPossibleSheets(edges: Edge[]): Sides[] {
  const oppositeSides = edges.flatMap((edge, n) =>
    edges.slice(n + 1).flatMap((other) => (areOppositeSides(edge, other) ? [[edge, other] as const] : [])),
  );
  return oppositeSides.flatMap(([a, c], n) =>
    oppositeSides.slice(n + 1).flatMap(([b, d]): Sides[] => {
      const crossProduct = a.normalX * b.normalY - a.normalY * b.normalX;
      return Math.abs(crossProduct) < 0.94 ? [] : [crossProduct > 0 ? [a, b, c, d] : [a, d, c, b]];
    }),
  );
}

/** True if the two edges can be opposite sides of the paper. */
const areOppositeSides = (a: Edge, b: Edge) =>
  a.normalX * b.normalX + a.normalY * b.normalY < -0.9 && a.distance + b.distance < -20;

/** Calculates the four corners of the paper from its sides. */
const getCorners = (sides: Sides) =>
  sides.map((side, n) => getIntersection(sides[(n + 3) % 4]!, side)) as Corners;

function getIntersection(a: Edge, b: Edge): Point {
  const determinant = a.normalX * b.normalY - b.normalX * a.normalY;
  return {
    x: (a.distance * b.normalY - b.distance * a.normalY) / determinant,
    y: (a.normalX * b.distance - b.normalX * a.distance) / determinant,
  };
}

/** True if the point is inside the photo or only slightly outside. */
const isNearPhoto = ({ x, y }: Point, { width, height }: GrayImage) =>
  Math.abs(x / width - 0.5) < 0.6 && Math.abs(y / height - 0.5) < 0.6;

/** Returns a function that measures how much text a part of the picture contains. */
function createTextMeasurer({ width, height, data }: GrayImage, picture: GrayImage) {
  const scale = Math.round(picture.width / width);
  // For each pixel, the amount of text to the left of it.
  const textSumsFromLeft = new Float32Array((width + 1) * height);
  let totalTextAmount = 0;
  for (let y = 0; y < height; y += 1) {
    const rowStart = y * (width + 1);
    for (let x = 0; x < width; x += 1) {
      // Text near the center of the photo is more important.
      const distanceFromCenter = ((2 * x) / width - 1) ** 2 + ((2 * y) / height - 1) ** 2;
      textSumsFromLeft[rowStart + x + 1] =
        textSumsFromLeft[rowStart + x]! + data[y * width + x]! * (1 - distanceFromCenter / 2);
    }
    totalTextAmount += textSumsFromLeft[rowStart + width]!;
  }
  return (corners: Corners) => {
    let textAmountInSheet = 0;
    for (let row = 0; row < height; row += 1) {
      const [left, right] = getSheetSpan(corners, (row + 0.5) * scale);
      const getTextAmountLeftOf = (x: number) =>
        textSumsFromLeft[row * (width + 1) + Math.max(0, Math.min(Math.round(x / scale), width))]!;
      if (left < right) textAmountInSheet += getTextAmountLeftOf(right) - getTextAmountLeftOf(left);
    }
    return {
      fractionOfText: totalTextAmount && textAmountInSheet / totalTextAmount,
      fractionOfSheet: (textAmountInSheet * scale ** 2) / getArea(corners),
    };
  };
}

/** Returns where the paper starts and ends in row `y`. */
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
      const nextCorner = corners[(n + 1) % 4]!;
      return sum + x * nextCorner.y - nextCorner.x * y;
    }, 0),
  ) / 2;

function putTopLeftCornerFirst(corners: Corners): Corners {
  const topLeftIndex = corners.reduce(
    (best, { x, y }, n) => (x + y < corners[best]!.x + corners[best]!.y ? n : best),
    0,
  );
  return corners.map((_, n) => corners[(topLeftIndex + n) % 4]!) as Corners;
}

import {
  getCenterX,
  getCenterY,
  getHeight,
  getMedian,
  isFiniteNumber,
  isPositioned,
  type PositionedLine,
} from '../boxes';
import type { ReceiptOcrLine } from '../receiptTypes';

/** The slope of a line that is tilted by 15 degrees. Larger slopes are recognition errors. */
const MAX_SLOPE = Math.tan((15 * Math.PI) / 180);

const clampSlope = (slope: number) => Math.min(MAX_SLOPE, Math.max(-MAX_SLOPE, slope));

/** The number of nearby lines that are used to calculate the slope of a line. */
const NEIGHBOR_LINE_COUNT = 5;

/** Returns the slope of each line: how many pixels it goes down for each pixel to the right. */
export function receiptLineSlopes(lines: ReceiptOcrLine[]): Map<ReceiptOcrLine, number> {
  const positionedLines = lines.filter(isPositioned);
  const slopeByLine = new Map<PositionedLine, number>();
  for (const line of positionedLines) {
    const slope = lineSlope(line);
    if (slope !== null) slopeByLine.set(line, slope);
  }
  const measuredSlopes = [...slopeByLine].map(([line, slope]) => ({ y: getCenterY(line), slope }));
  const fallbackSlope = clampSlope(
    getMedian(
      positionedLines
        .map((line) => line.angle)
        .filter((angle) => isFiniteNumber(angle) && Math.abs(angle) <= 15)
        .map((angle) => Math.tan((angle! * Math.PI) / 180)),
    ),
  );
  const findSlope = (line: PositionedLine): number => {
    if (measuredSlopes.length === 0) return fallbackSlope;
    // Uses several lines, because the slope of a single line can be wrong.
    if (measuredSlopes.length >= NEIGHBOR_LINE_COUNT)
      return getMedianSlopeNear(getCenterY(line), measuredSlopes, NEIGHBOR_LINE_COUNT);
    return slopeByLine.get(line) ?? getMedianSlopeNear(getCenterY(line), measuredSlopes, 3);
  };
  return new Map(positionedLines.map((line) => [line, findSlope(line)]));
}

/** Returns the slope of a line, or null if the line is too short. */
export function lineSlope(line: ReceiptOcrLine): number | null {
  const words = (line.elements ?? []).filter(isPositioned);
  if (words.length < 2) return null;
  const wordCenters = words.map((word) => ({ x: getCenterX(word), y: getCenterY(word) }));
  const xPositions = wordCenters.map(({ x }) => x);
  if (Math.max(...xPositions) - Math.min(...xPositions) < 3 * getMedian(words.map(getHeight))) return null;

  const meanX = xPositions.reduce((sum, x) => sum + x, 0) / xPositions.length;
  const meanY = wordCenters.reduce((sum, { y }) => sum + y, 0) / wordCenters.length;
  const xVarianceSum = wordCenters.reduce((sum, { x }) => sum + (x - meanX) ** 2, 0);
  const xyCovarianceSum = wordCenters.reduce((sum, { x, y }) => sum + (x - meanX) * (y - meanY), 0);
  return xVarianceSum === 0 ? null : clampSlope(xyCovarianceSum / xVarianceSum);
}

/** Returns the median slope of the lines that are closest to the vertical position `y`. */
function getMedianSlopeNear(y: number, measured: { y: number; slope: number }[], count: number): number {
  const nearestSlopes: { distance: number; slope: number }[] = [];
  for (const line of measured) {
    const verticalDistance = Math.abs(line.y - y);
    if (nearestSlopes.length === count && verticalDistance >= nearestSlopes[count - 1]!.distance) continue;
    const insertIndex = nearestSlopes.filter((other) => other.distance <= verticalDistance).length;
    nearestSlopes.splice(insertIndex, 0, { distance: verticalDistance, slope: line.slope });
    nearestSlopes.length = Math.min(nearestSlopes.length, count);
  }
  return getMedian(nearestSlopes.map(({ slope }) => slope));
}

import { type ForecastPoint, findLowestPoint } from './monthForecast';

interface ChartInput {
  /** The expected balance for each day, starting today. */
  path: ForecastPoint[];
  /** The balance for each day if the user makes the planned purchase. */
  scenarioPath?: ForecastPoint[];
  width: number;
  height: number;
}

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** A line between two points, drawn as a thin rotated box. */
export interface LineSegment extends Omit<Box, 'height'> {
  angle: number;
}

export interface ChartLayout {
  /** The distance from the top of the chart to the highest amount. */
  top: number;
  zeroY: number;
  /** True if the balance may fall below zero on any day. */
  goesBelowZero: boolean;
  balanceRangeBoxes: Box[];
  expectedLine: LineSegment[];
  purchaseLine: LineSegment[];
  startPoint: Point;
  lowestPoint: Point;
}

interface Point {
  x: number;
  y: number;
}

/** The space in the chart above the highest amount and below the lowest one. */
const verticalMargin = 6;
/** The minimum height of the balance range in the chart. */
const minRangeHeight = 3;

/** Calculates the positions of all chart elements. */
export function calculateChartLayout({ path, scenarioPath, width, height }: ChartInput): ChartLayout {
  const points = [...path, ...(scenarioPath ?? [])];
  const highestAmount = Math.max(0, ...points.map(({ high }) => high));
  const lowestAmount = Math.min(0, ...points.map(({ low }) => low));
  const pixelsPerUnit = Math.max(1, height - 2 * verticalMargin) / Math.max(1, highestAmount - lowestAmount);
  const convertAmountToY = (amount: number) =>
    height - verticalMargin - (amount - lowestAmount) * pixelsPerUnit;
  const dayWidth = path.length > 1 ? width / (path.length - 1) : 0;

  const balanceRangeBoxes = path.slice(1).map(({ low, high }, index) => {
    const previousPoint = path[index]!;
    const top = Math.min(convertAmountToY(high), convertAmountToY(previousPoint.high));
    const bottom = Math.max(convertAmountToY(low), convertAmountToY(previousPoint.low));
    return {
      left: index * dayWidth,
      top,
      width: dayWidth + 0.5,
      height: Math.max(minRangeHeight, bottom - top),
    };
  });
  const createSegments = (linePath: ForecastPoint[]) =>
    linePath.slice(1).map(({ expected }, index): LineSegment => {
      const [from, to] = [convertAmountToY(linePath[index]!.expected), convertAmountToY(expected)];
      const segmentLength = Math.hypot(dayWidth, to - from);
      return {
        left: (index + 0.5) * dayWidth - segmentLength / 2,
        top: (from + to) / 2 - 1,
        width: segmentLength + 0.5,
        angle: Math.atan2(to - from, dayWidth),
      };
    });
  // Makes a line dashed by hiding some of its segments.
  const isDashVisible = (_: LineSegment, index: number, { length }: LineSegment[]) =>
    index % 4 < 2 || index === length - 1;

  const pathWithMarkedPoint = scenarioPath ?? path;
  const lowest = findLowestPoint(pathWithMarkedPoint);
  return {
    top: convertAmountToY(highestAmount),
    zeroY: convertAmountToY(0),
    goesBelowZero: lowestAmount < 0,
    balanceRangeBoxes,
    expectedLine: createSegments(path).filter(isDashVisible),
    purchaseLine: scenarioPath ? createSegments(scenarioPath) : [],
    startPoint: { x: 0, y: convertAmountToY(path[0]!.expected) },
    lowestPoint: { x: pathWithMarkedPoint.indexOf(lowest) * dayWidth, y: convertAmountToY(lowest.expected) },
  };
}

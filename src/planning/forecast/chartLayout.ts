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

/** A horizontal bar that is rotated about its center to connect two points. */
export interface LineSegment extends Omit<Box, 'height'> {
  angle: number;
}

export interface ChartLayout {
  /** The vertical position of the highest amount, measured from the upper edge of the chart. */
  top: number;
  zeroY: number;
  /** True if the balance may fall below zero on any day. */
  goesBelowZero: boolean;
  rangeBoxes: Box[];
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
/** Keeps the range visible if its lowest and highest amounts are equal. */
const minRangeHeight = 3;

/** Calculates the positions of all chart elements. The chart always includes zero. */
export function calculateChartLayout({ path, scenarioPath, width, height }: ChartInput): ChartLayout {
  const points = [...path, ...(scenarioPath ?? [])];
  const highestAmount = Math.max(0, ...points.map(({ high }) => high));
  const lowestAmount = Math.min(0, ...points.map(({ low }) => low));
  const pixelsPerUnit = Math.max(1, height - 2 * verticalMargin) / Math.max(1, highestAmount - lowestAmount);
  const toY = (amount: number) => height - verticalMargin - (amount - lowestAmount) * pixelsPerUnit;
  const dayWidth = path.length > 1 ? width / (path.length - 1) : 0;

  const rangeBoxes = path.slice(1).map(({ low, high }, index) => {
    const previous = path[index]!;
    const top = Math.min(toY(high), toY(previous.high));
    const bottom = Math.max(toY(low), toY(previous.low));
    return {
      left: index * dayWidth,
      top,
      width: dayWidth + 0.5,
      height: Math.max(minRangeHeight, bottom - top),
    };
  });
  const createSegments = (linePath: ForecastPoint[]) =>
    linePath.slice(1).map(({ expected }, index): LineSegment => {
      const [from, to] = [toY(linePath[index]!.expected), toY(expected)];
      const length = Math.hypot(dayWidth, to - from);
      return {
        left: (index + 0.5) * dayWidth - length / 2,
        top: (from + to) / 2 - 1,
        width: length + 0.5,
        angle: Math.atan2(to - from, dayWidth),
      };
    });
  // Makes the line dashed by hiding two of every four segments. The last segment is always visible.
  const isVisible = (_: LineSegment, index: number, { length }: LineSegment[]) =>
    index % 4 < 2 || index === length - 1;

  const markedPath = scenarioPath ?? path;
  const lowest = findLowestPoint(markedPath);
  return {
    top: toY(highestAmount),
    zeroY: toY(0),
    goesBelowZero: lowestAmount < 0,
    rangeBoxes,
    expectedLine: createSegments(path).filter(isVisible),
    purchaseLine: scenarioPath ? createSegments(scenarioPath) : [],
    startPoint: { x: 0, y: toY(path[0]!.expected) },
    lowestPoint: { x: markedPath.indexOf(lowest) * dayWidth, y: toY(lowest.expected) },
  };
}

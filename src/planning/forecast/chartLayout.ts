import { type ForecastPoint, lowestPoint } from './monthForecast';

interface Chart {
  /** From today on. */
  path: ForecastPoint[];
  /** The same days after a purchase. */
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

/** A bar as long as the way between two points, to be turned about its middle. */
export interface Stroke extends Omit<Box, 'height'> {
  angle: number;
}

export interface ChartPlot {
  /** How far below the upper edge the highest amount lies. */
  top: number;
  zero: number;
  /** Some day may end with less than nothing. */
  goesBelowZero: boolean;
  range: Box[];
  expected: Stroke[];
  scenario: Stroke[];
  start: Middle;
  lowest: Middle;
}

interface Middle {
  x: number;
  y: number;
}

/** Above the highest amount and below the lowest one. */
const margin = 6;
/** A range without a span is still to be seen. */
const leastRange = 3;

/** Where everything lies in a chart of the month's balances. Zero is always in view. */
export function chartPlot({ path, scenarioPath, width, height }: Chart): ChartPlot {
  const points = [...path, ...(scenarioPath ?? [])];
  const highest = Math.max(0, ...points.map(({ high }) => high));
  const least = Math.min(0, ...points.map(({ low }) => low));
  const unit = Math.max(1, height - 2 * margin) / Math.max(1, highest - least);
  const y = (amount: number) => height - margin - (amount - least) * unit;
  const step = path.length > 1 ? width / (path.length - 1) : 0;

  const range = path.slice(1).map(({ low, high }, index) => {
    const before = path[index]!;
    const top = Math.min(y(high), y(before.high));
    const bottom = Math.max(y(low), y(before.low));
    return { left: index * step, top, width: step + 0.5, height: Math.max(leastRange, bottom - top) };
  });
  const strokes = (line: ForecastPoint[]) =>
    line.slice(1).map(({ expected }, index): Stroke => {
      const [from, to] = [y(line[index]!.expected), y(expected)];
      const length = Math.hypot(step, to - from);
      return {
        left: (index + 0.5) * step - length / 2,
        top: (from + to) / 2 - 1,
        width: length + 0.5,
        angle: Math.atan2(to - from, step),
      };
    });
  // Two days are drawn and two left out, but never the last.
  const isDrawn = (_: Stroke, index: number, { length }: Stroke[]) => index % 4 < 2 || index === length - 1;

  const line = scenarioPath ?? path;
  const lowest = lowestPoint(line);
  return {
    top: y(highest),
    zero: y(0),
    goesBelowZero: least < 0,
    range,
    expected: strokes(path).filter(isDrawn),
    scenario: scenarioPath ? strokes(scenarioPath) : [],
    start: { x: 0, y: y(path[0]!.expected) },
    lowest: { x: line.indexOf(lowest) * step, y: y(lowest.expected) },
  };
}

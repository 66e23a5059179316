import { calculateChartLayout } from './chartLayout';

/** Creates one point for each day. */
const pathOf = (balances: number[], spread = 0) =>
  balances.map((expected, index) => ({
    day: `2026-05-${10 + index}`,
    expected,
    low: expected - spread,
    high: expected + spread,
  }));
const size = { width: 90, height: 112 };

test('always includes zero in the chart', () => {
  const aboveZero = calculateChartLayout({ path: pathOf([100, 50]), ...size });
  expect([aboveZero.top, aboveZero.zeroY, aboveZero.goesBelowZero]).toEqual([6, 106, false]);
  const belowZero = calculateChartLayout({ path: pathOf([70, -10], 10), ...size });
  expect([belowZero.top, belowZero.zeroY, belowZero.goesBelowZero]).toEqual([6, 86, true]);
  const allZero = calculateChartLayout({ path: pathOf([0, 0]), ...size });
  expect([allZero.top, allZero.zeroY, allZero.startPoint.y]).toEqual([106, 106, 106]);
});

test('ends a dashed line with a visible dash', () => {
  const { expectedLine, balanceRangeBoxes } = calculateChartLayout({
    path: pathOf(Array(10).fill(100)),
    ...size,
  });
  expect(expectedLine.map(({ left }) => left)).toEqual([0, 10, 40, 50, 80]);
  // The range is visible even if its lowest and highest amounts are equal.
  expect(balanceRangeBoxes).toHaveLength(9);
  expect(balanceRangeBoxes[0]).toEqual({ left: 0, top: 6, width: 10.5, height: 3 });
});

test('connects two points with a line', () => {
  const [segment] = calculateChartLayout({ path: pathOf([100, 0]), width: 100, height: 112 }).expectedLine;
  const length = Math.hypot(100, 100);
  expect(segment).toEqual({ left: 50 - length / 2, top: 55, width: length + 0.5, angle: Math.PI / 4 });
});

test('the chart marks the lowest balance after a planned purchase', () => {
  const balances = pathOf([100, 40, 40, 80]);
  expect(calculateChartLayout({ path: balances, ...size }).lowestPoint).toEqual({ x: 30, y: 66 });
  const withPurchase = calculateChartLayout({
    path: balances,
    scenarioPath: pathOf([20, -20, 30, 80]),
    ...size,
  });
  expect(withPurchase.lowestPoint).toEqual({ x: 30, y: 106 });
  expect(withPurchase.purchaseLine).toHaveLength(3);
});

test('the chart shows a single point on the last day of the month', () => {
  const { balanceRangeBoxes, expectedLine, startPoint, lowestPoint } = calculateChartLayout({
    path: pathOf([100]),
    ...size,
  });
  expect({
    range: balanceRangeBoxes,
    expected: expectedLine,
    start: startPoint,
    lowest: lowestPoint,
  }).toEqual({
    range: [],
    expected: [],
    start: { x: 0, y: 6 },
    lowest: { x: 0, y: 6 },
  });
});

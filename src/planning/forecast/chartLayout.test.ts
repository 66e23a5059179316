import { chartPlot } from './chartLayout';

/** Balances day by day, each with the same range around it. */
const path = (balances: number[], around = 0) =>
  balances.map((expected, index) => ({
    day: `2026-05-${10 + index}`,
    expected,
    low: expected - around,
    high: expected + around,
  }));
const size = { width: 90, height: 112 };

test('zero is always in view, and told apart where a balance goes below it', () => {
  const above = chartPlot({ path: path([100, 50]), ...size });
  expect([above.top, above.zero, above.goesBelowZero]).toEqual([6, 106, false]);
  const below = chartPlot({ path: path([70, -10], 10), ...size });
  expect([below.top, below.zero, below.goesBelowZero]).toEqual([6, 86, true]);
  const nothing = chartPlot({ path: path([0, 0]), ...size });
  expect([nothing.top, nothing.zero, nothing.start.y]).toEqual([106, 106, 106]);
});

test('the line is dashed two days at a time, and its end is always there', () => {
  const { expected, range } = chartPlot({ path: path(Array(10).fill(100)), ...size });
  expect(expected.map(({ left }) => left)).toEqual([0, 10, 40, 50, 80]);
  // Without a span it is still seen.
  expect(range).toHaveLength(9);
  expect(range[0]).toEqual({ left: 0, top: 6, width: 10.5, height: 3 });
});

test('a piece of the line is laid between its points and turned', () => {
  const [stroke] = chartPlot({ path: path([100, 0]), width: 100, height: 112 }).expected;
  const length = Math.hypot(100, 100);
  expect(stroke).toEqual({ left: 50 - length / 2, top: 55, width: length + 0.5, angle: Math.PI / 4 });
});

test('with a purchase the lowest day is that of the purchase', () => {
  const balances = path([100, 40, 40, 80]);
  expect(chartPlot({ path: balances, ...size }).lowest).toEqual({ x: 30, y: 66 });
  const after = chartPlot({ path: balances, scenarioPath: path([20, -20, 30, 80]), ...size });
  expect(after.lowest).toEqual({ x: 30, y: 106 });
  expect(after.scenario).toHaveLength(3);
});

test('on the last day of a month there is one point', () => {
  const { range, expected, start, lowest } = chartPlot({ path: path([100]), ...size });
  expect({ range, expected, start, lowest }).toEqual({
    range: [],
    expected: [],
    start: { x: 0, y: 6 },
    lowest: { x: 0, y: 6 },
  });
});

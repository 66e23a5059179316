/*
 * Checks the slider arithmetic with fixed numbers, mostly at points where rounding or a limit
 * changes the result.
 */
import { coarseEstimateStep, estimateIsClose, initialEstimate, snapEstimate } from './estimates';
import type { EstimateBlock } from './lessonBlocks';

const block = (min: number, max: number, step: number, answer = min) =>
  ({ min, max, step, answer }) as EstimateBlock;

test.each([
  [1_250_000, 1_260_000],
  [1_229_999, 1_220_000],
  [-5, 0],
  [9_999_999, 2_520_000],
])('rounds a guess to the nearest step: %d → %d', (value, snapped) => {
  expect(snapEstimate(value, 0, 2_520_000, 20_000)).toBe(snapped);
});

// A twentieth of the range is rounded to whole steps: 2,520,000 / 20 / 20,000 = 6.3 gives 6 steps,
// or 120,000.
test.each([
  [2_520_000, 20_000, 120_000],
  [12_000, 500, 500],
  [17_800_000, 100_000, 900_000],
])('the plus button makes bigger steps on a long slider: up to %d', (max, step, coarse) => {
  expect(coarseEstimateStep(0, max, step)).toBe(coarse);
});

test('the slider starts in the middle', () => {
  expect(initialEstimate(block(0, 8, 2))).toBe(4);
  // The middle is at 2.5 steps, which is rounded down to 2 steps, so the slider starts at 4.
  expect(initialEstimate(block(0, 10, 2))).toBe(4);
  expect(initialEstimate(block(0, 2_520_000, 20_000))).toBe(1_260_000);
});

test('accepts a guess that is close to the correct answer', () => {
  const small = block(0, 12_000, 500, 6_000);
  // 10% of 6,000 is 600, which is more than the step, so 6,600 is the last accepted guess.
  expect([6_600, 6_601].map((guess) => estimateIsClose(small, guess))).toEqual([true, false]);
  const coarse = block(0, 1_000, 100, 200);
  // 10% of 200 is just 20, so the step of 100 sets the limit.
  expect([300, 301].map((guess) => estimateIsClose(coarse, guess))).toEqual([true, false]);
});

/*
 * Checks that the longer side shrinks to 1600 pixels in proportion, and that small or empty sizes
 * give null.
 */
import { receiptTargetSize } from './receiptImage';

// 1001 × 1600 / 3200 is 500.5 and rounds to 501. 3 × 1600 / 10,000 is 0.48 and would round to 0,
// so it becomes 1.
test.each([
  [4000, 3000, 1600, 1200],
  [3000, 4000, 1200, 1600],
  [2000, 2000, 1600, 1600],
  [3200, 1001, 1600, 501],
  [10_000, 3, 1600, 1],
])('makes a photo of %i × %i pixels smaller', (width, height, smallWidth, smallHeight) => {
  expect(receiptTargetSize(width, height)).toEqual({ width: smallWidth, height: smallHeight });
});

test("doesn't resize a small photo", () => {
  expect([receiptTargetSize(1600, 1200), receiptTargetSize(0, 5000)]).toEqual([null, null]);
});

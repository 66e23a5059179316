/*
 * Checks findTextDirection on a drawn sheet at known rotations and on upright rows of blocks with
 * gaps.
 */
import { createImage, drawPaperOnTable } from '@/testing/grayImages';
import { findTextDirection } from './textDirection';

it.each([0, 6, -9, 90, 96, 263])('detects text that is rotated by %d degrees', (turned) => {
  const sheet = drawPaperOnTable({ turned, width: 300, height: 300, table: 245 });
  const { isSideways, slope } = findTextDirection(sheet, 12);
  expect(isSideways).toBe(Math.abs(Math.sin((turned * Math.PI) / 180)) > 0.7);
  // Folds the rotation into the range from -45 to below 45, so 96 expects a slope of 6 and 263
  // expects -7.
  expect(Math.abs(slope - (((turned + 45) % 90) - 45))).toBeLessThan(1.1);
});

it('detects horizontal lines of text', () => {
  const isBlank = (letter: number, line: number) => Math.sin(letter * 7.7 + line * 3.1) < -0.8;
  const page = createImage(300, 600, (x, y) =>
    x % 14 < 10 && y % 34 < 16 && !isBlank(Math.floor(x / 14), Math.floor(y / 34)) ? 40 : 245,
  );
  expect(findTextDirection(page, 4).isSideways).toBe(false);
});

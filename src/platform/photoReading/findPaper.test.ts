/*
 * Checks the corners that findPaper returns for generated pictures in which the position of the
 * paper is known. Corners are compared by order as well as position, so a correct outline that
 * starts at the wrong corner also fails. The last cases expect null instead of corners.
 */
import { createImage, drawPaperOnTable } from '@/testing/grayImages';
import { findPaper } from './findPaper';
import type { GrayImage } from './grayImage';

it.each([
  ['a straight receipt', {}, [90, 40, 210, 40, 210, 200, 90, 200]],
  ['a rotated receipt', { turned: 8 }, [102, 32, 221, 49, 198, 208, 79, 191]],
  ['a receipt on a white surface', { table: 200, turned: -4 }, [85, 44, 204, 36, 215, 196, 96, 204]],
])('finds the corners of a receipt in a photo: %s', (_, picture, expected) => {
  // Corners are found in a half-size copy and then doubled, so an error of one pixel there counts
  // as two here.
  expect(getCornerError(drawPaperOnTable({ letter: 2, ...picture }), expected)).toBeLessThan(4);
});

type Change = (light: number, x: number, y: number) => number;
const changePixels = ({ width, height, data }: GrayImage, change: Change) =>
  createImage(width, height, (x, y) => change(data[y * width + x]!, x, y));
/**
 * The upper limits are exclusive: column 209 is still paper, which puts the right edge at 210.
 */
const isOutside = (x: number, y: number) => x < 90 || x >= 210 || y < 40 || y >= 200;

// The shadow fades from full light at x = 160 to half at x = 170. The thumb hides the bottom left
// corner, which must then follow from where the sides intersect.
it.each<[string, Change]>([
  ['half in the sun', (light, x, y) => (x + y * 0.2 < 170 ? light : light * 0.5)],
  ['shadow of the phone', (light, x) => light * Math.min(1, Math.max(0.5, (180 - x) / 20))],
  ['creased paper', (light, _, y) => (y > 90 && y < 110 ? light * (0.75 + (y - 90) / 80) : light)],
  ['low contrast', (light, x, y) => (isOutside(x, y) ? 225 : light)],
  ['tiles in the background', (light, x, y) => (isOutside(x, y) && (x % 70 < 3 || y % 70 < 3) ? 50 : light)],
  [
    'another receipt beside it',
    (light, x, y) => (x > 222 && y > 60 && y < 190 ? (y % 8 < 4 && x % 5 < 3 ? 60 : 240) : light),
  ],
  ['thumb over a corner', (light, x, y) => (Math.hypot(x - 90, y - 200) < 22 ? 130 : light)],
])('finds the whole receipt in a difficult photo: %s', (_, change) => {
  const picture = changePixels(drawPaperOnTable({ letter: 2 }), change);
  expect(getCornerError(picture, [90, 40, 210, 40, 210, 200, 90, 200])).toBeLessThan(5);
});

/** Returns the largest difference between a found and an expected coordinate, in pixels. */
function getCornerError(picture: GrayImage, expected: number[]): number {
  const found = findPaper(picture)?.flatMap(({ x, y }) => [x, y]) ?? [];
  // If no paper is found, the error is infinite and the test fails.
  return Math.max(...expected.map((at, n) => Math.abs(at - (found[n] ?? Number.POSITIVE_INFINITY))));
}

it.each([
  ['no receipt in the photo', createImage(300, 240, (x, y) => 90 + ((x * 7 + y * 13) % 5) * 20)],
  ['receipt fills the photo', drawPaperOnTable({ sheet: [300, 240], letter: 2 })],
])('finds no corners if no paper edges are visible: %s', (_, picture) => {
  expect(findPaper(picture)).toBeNull();
});

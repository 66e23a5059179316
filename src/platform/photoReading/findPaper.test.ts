import { paint, sheetOnTable } from '@/testing/greyPictures';
import { findPaper } from './findPaper';

it.each([
  ['straight', {}, [90, 40, 210, 40, 210, 200, 90, 200]],
  ['askew', { turned: 8 }, [102, 32, 221, 49, 198, 208, 79, 191]],
  ['on a white table', { table: 200, turned: -4 }, [85, 44, 204, 36, 215, 196, 96, 204]],
])('finds a sheet that lies %s', (_, picture, expected) => {
  const found = findPaper(sheetOnTable(picture))!.flatMap(({ x, y }) => [x, y]);
  const misses = found.map((at, n) => Math.abs(at - expected[n]!));
  expect(Math.max(...misses)).toBeLessThan(4);
});

it.each([
  ['there is none', paint(300, 240, (x, y) => 90 + ((x * 7 + y * 13) % 5) * 20)],
  ['it fills the picture', sheetOnTable({ sheet: [300, 240] })],
])('finds no sheet when %s', (_, picture) => {
  expect(findPaper(picture)).toBeNull();
});

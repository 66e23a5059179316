import { sheetOnTable } from '@/testing/greyPictures';
import { textDirection } from './textDirection';

it.each([0, 6, -9, 90, 96, 263])('sees how lines run that are turned by %d degrees', (turned) => {
  const sheet = sheetOnTable({ turned, width: 300, height: 300, table: 245 });
  const { sideways, slope } = textDirection(sheet, 12);
  expect(sideways).toBe(Math.abs(Math.sin((turned * Math.PI) / 180)) > 0.7);
  expect(Math.abs(slope - (((turned + 45) % 90) - 45))).toBeLessThan(1.1);
});

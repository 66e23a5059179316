import { paint, sheetOnTable } from '@/testing/grayImages';
import { textDirection } from './textDirection';

it.each([0, 6, -9, 90, 96, 263])('sees how lines run that are turned by %d degrees', (turned) => {
  const sheet = sheetOnTable({ turned, width: 300, height: 300, table: 245 });
  const { sideways, slope } = textDirection(sheet, 12);
  expect(sideways).toBe(Math.abs(Math.sin((turned * Math.PI) / 180)) > 0.7);
  expect(Math.abs(slope - (((turned + 45) % 90) - 45))).toBeLessThan(1.1);
});

it('does not take the letters of a typewriter, which stand in columns, for lines', () => {
  const isBlank = (letter: number, line: number) => Math.sin(letter * 7.7 + line * 3.1) < -0.8;
  const page = paint(300, 600, (x, y) =>
    x % 14 < 10 && y % 34 < 16 && !isBlank(Math.floor(x / 14), Math.floor(y / 34)) ? 40 : 245,
  );
  expect(textDirection(page, 4).sideways).toBe(false);
});

/*
 * Tests how recognized columns become lines with text, position and confidence. The recognizer is
 * mocked: each test decides what it returns for the left and right column of the same drawn
 * receipt, and checks what `readCells` makes of it.
 */
import type { Line } from 'tesseract.js';
import { createImageFromText } from '@/testing/grayImages';
import { readCells } from './readCells';
import { recognizeColumns } from './recognizers';

jest.mock('./recognizers', () => ({ RECOGNIZER_COUNT: 2, recognizeColumns: jest.fn() }));

const letters = '### ### ###';
/**
 * The wide gap of 30 spaces in all eight lines separates the receipt into two columns, matching
 * the two results that the mock returns.
 */
const receipt = createImageFromText(`\n${`  ${letters}${' '.repeat(30)}${letters}\n`.repeat(8)}`, 4);

/** One recognized row, as the text recognition library returns it. */
const createRow = (words: [text: string, confidence: number][]): Line => {
  // Every row and word gets the same box, so differences between the resulting positions come from
  // the columns.
  const bbox = { x0: 16, y0: 20, x1: 60, y1: 52 };
  return { bbox, words: words.map(([text, confidence]) => ({ text, confidence, bbox })) } as Line;
};

async function read(name: [string, number][], amount: [string, number][]) {
  jest.mocked(recognizeColumns).mockResolvedValue([[createRow(name)], [createRow(amount)]]);
  return readCells(receipt, 1000);
}

it('returns the text of a receipt and its position', async () => {
  const [name, amount] = await read(
    [
      ['Trà', 96],
      ['đá', 90],
    ],
    [['5.000', 96]],
  );
  expect(name).toMatchObject({ text: 'Trà đá', left: 8, right: 52, angle: 0 });
  // The left edges differ by 172 - 8 = 164 pixels. That is the 11 characters and 30 spaces between
  // the column starts, at 4 pixels each.
  expect(amount).toMatchObject({ text: '5.000', left: 172, top: name!.top });
  expect(amount!.elements).toHaveLength(1);
});

it('is less certain about unclear numbers than about unclear words', async () => {
  const getConfidence = async (words: [string, number][]) => (await read(words, []))[0]!.confidence;
  // Plain words get the average: (0.96 + 0.60) / 2 = 0.78. Numbers are judged more strictly, so 80
  // ends below 0.7 even next to a clear word.
  expect(
    await getConfidence([
      ['Phở', 96],
      ['bồ', 60],
    ]),
  ).toBeCloseTo(0.78);
  expect(await getConfidence([['68.000', 96]])).toBeGreaterThan(0.85);
  expect(await getConfidence([['68.000', 80]])).toBeLessThan(0.7);
  expect(
    await getConfidence([
      ['Tổng', 96],
      ['68.000', 80],
    ]),
  ).toBeLessThan(0.7);
  // Most prices in VND end in 00, so "68.008" is probably wrong.
  expect(await getConfidence([['68.008', 93]])).toBeLessThan(0.7);
});

// Letters that look like digits are replaced in amounts and dates, and the reverse happens in
// words. Codes such as HD0102 must stay unchanged, as must 1.25l.
it.each([
  ['68/000đ', '68.000đ'],
  ['14/03/2025', '14/03/2025'],
  ['45.OOOđ', '45.000đ'],
  ['-l2,5OO', '-12,500'],
  ['890,00OO', '890,000'],
  ['1525.230', '1.525.230'],
  ['28/8/202ó', '28/8/2026'],
  ['T0TAL:', 'TOTAL:'],
  ['CO0DE', 'CODE'],
  ['1.BIO', '1.BIO'],
  ['B.102', 'B.102'],
  ['HD0102', 'HD0102'],
  ['1.25l', '1.25l'],
])('corrects a reading error: "%s" → "%s"', async (seen, text) => {
  expect((await read([[seen, 96]], []))[0]).toMatchObject({ text });
});

it('joins an amount that was read as two words', async () => {
  const [name, amount] = await read(
    [
      ['12,', 90],
      ['345', 90],
      ['Lê', 90],
    ],
    [
      ['50,', 96],
      ['000', 96],
    ],
  );
  // The parts are joined in the amount, but "12, 345" stays apart in a row that also contains a
  // name.
  expect([name!.text, amount!.text]).toEqual(['12, 345 Lê', '50,000']);
  expect(amount!.elements).toHaveLength(1);
});

it('ignores stains on the receipt', async () => {
  // The first text has no letter or digit despite its confidence of 90, and the second has a
  // confidence of only 12. Both rows must disappear.
  expect(await read([['~|', 90]], [['a', 12]])).toEqual([]);
});

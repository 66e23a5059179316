import type { Line } from 'tesseract.js';
import { pictureOf } from '@/testing/grayImages';
import { readCells } from './readCells';
import { recognise } from './recognizers';

jest.mock('./recognizers', () => ({ RECOGNISERS: 2, recognise: jest.fn() }));

const letters = '### ### ###';
const receipt = pictureOf(`\n${`  ${letters}${' '.repeat(30)}${letters}\n`.repeat(8)}`, 4);

/** What the recogniser answers about a column: one row, in its place. */
const row = (words: [text: string, confidence: number][]): Line => {
  const bbox = { x0: 16, y0: 20, x1: 60, y1: 52 };
  return { bbox, words: words.map(([text, confidence]) => ({ text, confidence, bbox })) } as Line;
};

async function read(name: [string, number][], amount: [string, number][]) {
  jest.mocked(recognise).mockResolvedValue([[row(name)], [row(amount)]]);
  return readCells(receipt, 1000);
}

it('puts the text of each cell where it stands on the receipt', async () => {
  const [name, amount] = await read(
    [
      ['Trà', 96],
      ['đá', 90],
    ],
    [['5.000', 96]],
  );
  expect(name).toMatchObject({ text: 'Trà đá', left: 8, right: 52, angle: 0 });
  expect(amount).toMatchObject({ text: '5.000', left: 172, top: name!.top });
  expect(amount!.elements).toHaveLength(1);
});

it('doubts numbers sooner than names', async () => {
  const sureOf = async (words: [string, number][]) => (await read(words, []))[0]!.confidence;
  expect(
    await sureOf([
      ['Phở', 96],
      ['bồ', 60],
    ]),
  ).toBeCloseTo(0.78);
  expect(await sureOf([['68.000', 96]])).toBeGreaterThan(0.85);
  expect(await sureOf([['68.000', 80]])).toBeLessThan(0.7);
  expect(
    await sureOf([
      ['Tổng', 96],
      ['68.000', 80],
    ]),
  ).toBeLessThan(0.7);
  // Few prices don't end in hundreds.
  expect(await sureOf([['68.008', 93]])).toBeLessThan(0.7);
});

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
])('reads %s as %s', async (seen, text) => {
  expect((await read([[seen, 96]], []))[0]).toMatchObject({ text });
});

it('puts an amount together that was read in pieces', async () => {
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
  expect([name!.text, amount!.text]).toEqual(['12, 345 Lê', '50,000']);
  expect(amount!.elements).toHaveLength(1);
});

it('leaves stains out', async () => {
  expect(await read([['~|', 90]], [['a', 12]])).toEqual([]);
});

import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptPosRows } from './posRows';

const read = (rows: string) =>
  receiptPosRows(ocrLinesFromText(`                 SL     Giá              Thành tiền\n${rows}`))
    .slice(3)
    .map(({ text, confidence }) => `${text} (${confidence})`);

test.each([
  ['Sữa tươi         2    14.000                 28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2                           28.000', 'Sữa tươi 2 x 14000 | 28000 (0.55)'],
  ['Sữa tươi\n                 2    14.000                 28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2    14.000 (VAT 8%)        28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2    Hộp 14.000             28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
])('writes the name and price of an item on one line: %j', (rows, item) => {
  expect(read(rows)).toEqual([item]);
});

test('does not change items below the total', () => {
  expect(read('Sữa tươi         3                           28.000')[0]).toBe('Sữa tươi (0.92)');
  expect(
    read(
      'Tổng cộng                                   28.000\nSữa tươi         2    14.000                 28.000',
    ),
  ).toContain('Sữa tươi (0.92)');
});

test('does not mistake a unit of measure for an item name', () => {
  const rows = `Khẩu trang y tế
           Hộp   2    40.000                 80.000`;
  expect(read(rows)[0]).toBe('Khẩu trang y tế 2 x 40000 | 80000 (0.92)');
});

test('does not mistake a misread unit for an item name', () => {
  const receipt = ocrLinesFromText(`
           ĐVT    SL    Giá              Thành tiền
Nước suối Lavie
           CHA    2     7.000                14.000
Trà xanh không độ
           CHA    1    10.000                10.000`);
  const rows = receiptPosRows(receipt).map(({ text }) => text);
  expect(rows).toContain('Nước suối Lavie 2 x 7000 | 14000');
  expect(rows).toContain('Trà xanh không độ 1 x 10000 | 10000');

  const unitsFirst = ocrLinesFromText(`
ĐVT    SL    Giá              Thành tiền
Kem
Hộp    2     7.000                14.000`);
  expect(receiptPosRows(unitsFirst).map(({ text }) => text)).toContain('Kem 2 x 7000 | 14000');
});

test('does not combine two different items', () => {
  const rows = `Sữa tươi 2 x 14000 | 28000
                 1    20.000                 20.000`;
  expect(read(rows)[0]).toBe('Sữa tươi 2 x 14000 | 28000 (0.92)');
});

import { receiptPaper } from '@/testing/receiptPaper';
import { receiptPosRows } from './posRows';

const read = (rows: string) =>
  receiptPosRows(receiptPaper(`                 SL     Giá              Thành tiền\n${rows}`))
    .slice(3)
    .map(({ text, confidence }) => `${text} (${confidence})`);

test.each([
  ['Sữa tươi         2    14.000                 28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2                           28.000', 'Sữa tươi 2 x 14000 | 28000 (0.55)'],
  ['Sữa tươi\n                 2    14.000                 28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2    14.000 (VAT 8%)        28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
  ['Sữa tươi         2    Hộp 14.000             28.000', 'Sữa tươi 2 x 14000 | 28000 (0.92)'],
])('%j', (rows, item) => {
  expect(read(rows)).toEqual([item]);
});

test('nothing is read from numbers that do not divide, or below the first sum', () => {
  expect(read('Sữa tươi         3                           28.000')[0]).toBe('Sữa tươi (0.92)');
  expect(
    read(
      'Tổng cộng                                   28.000\nSữa tươi         2    14.000                 28.000',
    ),
  ).toContain('Sữa tươi (0.92)');
});

test('a unit of measure is no name', () => {
  const rows = `Khẩu trang y tế
           Hộp   2    40.000                 80.000`;
  expect(read(rows)[0]).toBe('Khẩu trang y tế 2 x 40000 | 80000 (0.92)');
});

test('a row that was read already gives no name to the next one', () => {
  const rows = `Sữa tươi 2 x 14000 | 28000
                 1    20.000                 20.000`;
  expect(read(rows)[0]).toBe('Sữa tươi 2 x 14000 | 28000 (0.92)');
});

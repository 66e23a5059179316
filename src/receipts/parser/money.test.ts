import {
  looksLikeContactAmount,
  parseReceiptItemMoney,
  parseReceiptMoney,
  parseReceiptSummaryMoney,
} from './money';

test.each([
  ['150.000', 150_000],
  ['150,000', 150_000],
  ['150 000', 150_000],
  ['150\u00a0000', 150_000],
  ['150 . 000', 150_000],
  ['150.000đ', 150_000],
  ['150.000 VND', 150_000],
  ['150.000 ₫', 150_000],
  ['150.000,00', 150_000],
  ['1500 000', 1_500_000],
  ['0150000', 150_000],
  ['9.000.000.000.000', 9_000_000_000_000],
  ['9.000.000.000.001', null],
  ['15000 000', null],
  ['150.50', null],
  ['1.500,000', null],
  ['12.34.567', null],
  ['0150.000', null],
  ['0.944', null],
  ['0,944', null],
  ['-150.000', null],
  ['150.000 đồng', null],
  ['150.000 VNĐ', null],
  ['0', null],
  ['', null],
])('parses the amount "%s" as %s', (text, amount) => {
  expect(parseReceiptMoney(text)).toBe(amount);
});

test('ignores a letter "o" after a total', () => {
  const readers = [parseReceiptMoney, parseReceiptSummaryMoney, parseReceiptItemMoney];
  const read = (text: string) => readers.map((reader) => reader(text));
  expect(read('150.000đO')).toEqual([null, 150_000, null]);
  expect(read('150.00O')).toEqual([null, 150, null]);
  expect(read('0,00')).toEqual([null, null, 0]);
});

test('recognizes phone numbers', () => {
  const texts = ['0901 234 567', '0901.234.567đ', '(028) 3823 4567', '+84901234567', '125.000', '01234567'];
  expect(texts.map(looksLikeContactAmount)).toEqual([true, true, true, true, false, false]);
});

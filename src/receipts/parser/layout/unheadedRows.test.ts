import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptUnheadedRows } from './unheadedRows';

const read = (rows: string) =>
  receiptUnheadedRows(ocrLinesFromText(`${rows}\nTổng cộng                  100.000`))
    .slice(0, -2)
    .map(({ text, confidence, reviewIssue }) => `${text} (${reviewIssue ?? confidence})`);

test.each([
  ['Coca Cola\n2 x 10.000                  20.000', ['Coca Cola 2 x 10000 | 20000 (0.92)']],
  [
    'Mã GD: 99887\nCoca Cola\n2 @ 10.000đ                 20.000đ',
    ['Mã GD: 99887 (0.92)', 'Coca Cola 2 x 10000 | 20000 (0.92)'],
  ],
  ['     Bánh mì                25.000', ['Bánh mì 25000 (0.65)']],
  ['2    Bánh mì                50.000', ['Bánh mì 2 x 25000 | 50000 (0.55)']],
  ['3    Bánh mì                50.000', ['Bánh mì (inconsistent-item)']],
  ['2 x Coca                    20.000', ['2 x Coca 20000 (0.65)']],
  ['2 x Coca                         0', ['2 x Coca 0 (0.65)']],
])('writes each item on one line: %j', (rows, items) => {
  expect(read(rows)).toEqual(items);
});

test.each([
  ['the amount does not match the quantity and price', 'Coca Cola\n2 x 10.000                  25.000'],
  ['there are two amounts', 'Bánh mì        25.000    25.000'],
  ['the number is a phone number', 'Bánh mì        0901 234 567'],
])('does not add a wrong price to an item: %s', (_, rows) => {
  expect(read(rows)[0]).toMatch(/^(Coca Cola|Bánh mì) \(0.92\)$/);
});

test('does not give an item the price of another item', () => {
  const lines = ocrLinesFromText('Cơm gà\nCanh chua        45.000\nTổng cộng').map((line) =>
    line.text === '45.000' ? { ...line, top: line.top! - 12, bottom: line.bottom! - 12 } : line,
  );
  expect(receiptUnheadedRows(lines)).toEqual(lines);
});

test('does not change a receipt without a total', () => {
  const lines = ocrLinesFromText('Bánh mì        25.000');
  expect(receiptUnheadedRows(lines)).toBe(lines);
});

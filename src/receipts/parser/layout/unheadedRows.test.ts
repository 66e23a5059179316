import { receiptPaper } from '@/testing/ocrLinesFromText';
import { receiptUnheadedRows } from './unheadedRows';

const read = (rows: string) =>
  receiptUnheadedRows(receiptPaper(`${rows}\nTổng cộng                  100.000`))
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
])('%j', (rows, items) => {
  expect(read(rows)).toEqual(items);
});

test.each([
  ['a product that misses its amount', 'Coca Cola\n2 x 10.000                  25.000'],
  ['two amounts', 'Bánh mì        25.000    25.000'],
  ['a phone number', 'Bánh mì        0901 234 567'],
])('%s: the name stays as it is', (_, rows) => {
  expect(read(rows)[0]).toMatch(/^(Coca Cola|Bánh mì) \(0.92\)$/);
});

test('an amount that stands higher than its name goes back to the name above', () => {
  const lines = receiptPaper('Cơm gà\nCanh chua        45.000\nTổng cộng').map((line) =>
    line.text === '45.000' ? { ...line, top: line.top! - 12, bottom: line.bottom! - 12 } : line,
  );
  expect(receiptUnheadedRows(lines)).toEqual(lines);
});

test('without a sum below the items nothing changes', () => {
  const lines = receiptPaper('Bánh mì        25.000');
  expect(receiptUnheadedRows(lines)).toBe(lines);
});

import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptHasTableColumns } from './tableColumns';
import { receiptTableRows } from './tableRows';

const rowsOf = (drawing: string, joinsCells = false) =>
  receiptTableRows(ocrLinesFromText(drawing, { joinsCells })).map((line) => line.text);

const header = 'Tên hàng           SL   Đơn giá   Thành tiền';
const titles = ['Tên hàng', 'SL', 'Đơn giá', 'Thành tiền'];

test.each([
  ['cell', false],
  ['row', true],
])('reads the items of a table (one line for each %s)', (_, wholeRows) => {
  const drawing = `${header}
Cà phê sữa          2    25.000       50.000
Trà đá              1     5.000        5.000
Tổng cộng                             55.000`;
  expect(rowsOf(drawing, wholeRows)).toEqual([
    ...titles,
    'Cà phê sữa 2 x 25000 | 50000',
    'Trà đá 1 x 5000 | 5000',
    'Tổng cộng',
    '55.000',
  ]);
});

test('does not split a long item name', () => {
  const name = 'Sữa tươi có đường 180ml lốc 4';
  const drawing = `Tên hàng      SL   Đơn giá   Thành tiền\n${name}`;
  expect(rowsOf(drawing)).toContain(name);
});

test('calculates a missing quantity or price', () => {
  const read = (row: string) => {
    const lines = receiptTableRows(ocrLinesFromText(`${header}\n${row}`));
    return lines.slice(4).map(({ text, confidence, reviewIssue }) => ({ text, confidence, reviewIssue }));
  };
  expect(read('Cà phê              2                 50.000')).toEqual([
    { text: 'Cà phê 2 x 25000 | 50000', confidence: 0.55 },
  ]);
  expect(read('Cà phê                   25.000       50.000')).toEqual([
    { text: 'Cà phê 2 x 25000 | 50000', confidence: 0.55 },
  ]);
  expect(read('Cà phê              3                 50.000')[0]).toEqual({
    text: 'Cà phê',
    confidence: 0.92,
    reviewIssue: 'inconsistent-item',
  });
});

describe('reads a table with one cell on each line', () => {
  const read = (cells: string[]) =>
    receiptTableRows(cells.map((text) => ({ text }))).map((line) => line.text);
  const rows = ['Cà phê 2 x 25000 | 50000', 'Trà đá 1 x 5000 | 5000'];

  test.each([
    ['row by row', ['Cà phê', '2', '25.000', '50.000', 'Trà đá', '1', '5.000', '5.000']],
    ['column by column', ['Cà phê', 'Trà đá', '2', '1', '25.000', '5.000', '50.000', '5.000']],
  ])('reads the items of a table: %s', (_, cells) => {
    expect(read([...titles, ...cells, 'Tổng cộng', '55.000'])).toEqual([
      ...titles,
      ...rows,
      'Tổng cộng',
      '55.000',
    ]);
  });

  test('reads a table with columns for units and taxes', () => {
    const cells = ['STT', 'Tên hàng hóa, dịch vụ', 'ĐVT', 'SL', 'Đơn giá', 'Thuế suất', 'Thành tiền'];
    expect(read([...cells, '1', 'Giấy in A4', 'Ram', '10', '75.000', '8%', '750.000'])).toEqual([
      ...cells,
      'Giấy in A4 10 x 75000 | 750000',
    ]);
  });

  test.each([
    ['a column title is repeated', ['SL', ...titles, 'Cà phê', '2', '25.000', '50.000', '1']],
    ['a cell is missing', [...titles, 'Cà phê', '2', '25.000']],
    ['a quantity is not a number', [...titles, 'Cà phê', 'hai', '25.000', '50.000']],
  ])('does not change an unclear table: %s', (_, cells) => {
    expect(read(cells)).toEqual(cells);
  });
});

test('recognizes a table header only if it has four titles', () => {
  const has = (texts: string[]) => receiptHasTableColumns(texts.map((text) => ({ text })));
  expect(has(['Tên sản phẩm', '| Số lượng |', 'Đơn giá', 'Thành tiền'])).toBe(true);
  expect(has(['Tên hàng SL Đơn giá Thành tiền'])).toBe(false);
});

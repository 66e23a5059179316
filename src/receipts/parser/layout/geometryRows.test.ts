import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptGeometryRows } from './geometryRows';
import { receiptVisualRows } from './visualRows';

const read = (rows: string, tilt = 0) =>
  receiptGeometryRows(ocrLinesFromText(`${rows}\n\nTổng cộng`, { tilt }))
    .filter((line) => line.text !== 'Tổng cộng')
    .map(({ text, confidence, reviewIssue }) => `${text} (${reviewIssue ?? confidence})`);

test.each([
  ['2    Cà phê sữa                      50.000', ['Cà phê sữa 2 x 25000 | 50000 (0.55)']],
  ['Cà phê sữa         2  25.000  50.000', ['Cà phê sữa 2 x 25000 | 50000 (0.92)']],
  ['Cà phê sữa         2 25.000 50.000', ['Cà phê sữa 2 x 25000 | 50000 (0.92)']],
  ['Đường cát trắng                 25.000', ['Đường cát trắng 25.000 (0.55)']],
  ['Cà phê sữa\n               1  45.000  45.000', ['Cà phê sữa 1 x 45000 | 45000 (0.85)']],
  ['Cơm gà\nxối mỡ\n               1  45.000  45.000', ['Cơm gà xối mỡ 1 x 45000 | 45000 (0.85)']],
  [
    'Mã GD: 99887\nCà phê sữa\n               1  45.000  45.000',
    ['Mã GD: 99887 (0.92)', 'Cà phê sữa 1 x 45000 | 45000 (0.85)'],
  ],
  [
    'Cà phê sữa\n8934567890123\n               1  45.000  45.000',
    ['Cà phê sữa 1 x 45000 | 45000 (0.85)', '8934567890123 (0.92)'],
  ],
  ['Trà sữa            2  12.500  -5.000  20.000', ['Trà sữa 20.000 (0.55)']],
  ['Nước suối          2 chai  10.000  20.000', ['Nước suối 2 x 10000 | 20000 (0.92)']],
  ['Nồi cơm điện     Cái  2  650.000  1.300.000', ['Nồi cơm điện 2 x 650000 | 1300000 (0.92)', 'Cái (0.92)']],
  ['•  Bánh flan                       15.000', ['• (0.92)', 'Bánh flan 15.000 (0.55)']],
])('writes each item on one line: %j', (rows, items) => {
  expect(read(rows)).toEqual(items);
  expect(read(rows, 3)).toEqual(items);
});

test('marks an item if its numbers do not match', () => {
  expect(read('Cà phê sữa         3  25.000  50.000')).toEqual([
    'Cà phê sữa (inconsistent-item)',
    '3 (0.92)',
    '25.000 (0.92)',
    '50.000 (0.92)',
  ]);
});

test('does not mistake a phone number for a price', () => {
  expect(read('Cà phê sữa\nGọi món       0901 234 567\n               1  45.000  45.000')[0]).toBe(
    'Cà phê sữa (0.92)',
  );
});

test('finds the text rows of a tilted photo', () => {
  const drawing =
    'Cà phê sữa đá Sài Gòn                          58.000\nBạc xỉu                          32.000';
  const rowsAt = (tilt: number) =>
    receiptVisualRows(ocrLinesFromText(drawing, { tilt })).map((row) => row.cells.map((cell) => cell.text));
  expect(rowsAt(0)).toEqual([
    ['Cà phê sữa đá Sài Gòn', '58.000'],
    ['Bạc xỉu', '32.000'],
  ]);
  expect(rowsAt(3)).toEqual(rowsAt(0));
});

test('measures the tilt of a photo', () => {
  const lines = ocrLinesFromText(`Cà phê sữa đá                                50.000
Trà đào cam sả                               45.000
Nước cam vắt                                 40.000
Bánh mì que                                  12.000
Sữa chua nếp cẩm                             25.000
Tổng cộng                                   172.000`);
  const withTail = lines.map((line) => ({
    ...line,
    elements: line.elements!.map((word) =>
      word.text === 'que' ? { ...word, bottom: word.bottom + 12 } : word,
    ),
  }));
  expect(receiptGeometryRows(withTail).map((line) => line.text)).toContain('Bánh mì que 12.000');
});

test('does not change a receipt with a single line', () => {
  const lines = ocrLinesFromText('Cà phê sữa');
  expect(receiptGeometryRows(lines)).toBe(lines);
});

import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptDate } from './dates';

const now = new Date('2024-06-01T12:00:00');
const dayIn = (...lines: string[]) =>
  receiptDate(
    lines.map((text) => ({ text })),
    now,
  )?.date.slice(0, 10) ?? null;

test.each([
  ['Ngày bán: 12/05/2024 10:30', '2024-05-12'],
  ['12.05.24', '2024-05-12'],
  ['14:1912/05/2024', '2024-05-12'],
  ['12/05/202414:19', '2024-05-12'],
  ['10:40:09-13/08/2020', '2020-08-13'],
  ['10:40:09-13/08/20', '2020-08-13'],
  ['10:40-12/05/24', '2024-05-12'],
  ['Bàn 1:12/05/24', '2024-05-12'],
  ['05/13/2024', '2024-05-13'],
  ['2024-05-12', '2024-05-12'],
  ['Ngày 12 tháng 5 năm 2024', '2024-05-12'],
  ['Ngày (Date) 12 tháng (month) 05 năm (year) 2024', '2024-05-12'],
  ['12 thg 5, 2024', '2024-05-12'],
  ['Monday, May 12, 2024', '2024-05-12'],
  ['Date: 12 May 2024', '2024-05-12'],
  ['12-May-2024', '2024-05-12'],
  ['12 May 2024, 20:47', '2024-05-12'],
  ['12-May-24', '2024-05-12'],
  ['12/ 05/ 2024', '2024-05-12'],
  ['01/01/2025', '2025-01-01'],
  ['31/02/2024', null],
  ['2024-13-01', null],
  ['HSD: 12/05/2024', null],
  ['NSX 01/01/2024', null],
  ['12/05/1999', null],
  ['12/05/2026', null],
  ['constructor 12, 2024', null],
])('reads the date in "%s" as %s', (text, day) => {
  expect(dayIn(text)).toBe(day);
});

test.each([
  ['the date has its label in another cell', ['01/05/2024 10:00', 'Ngày mua:', '12/05/2024']],
  [
    'no date has the label of a purchase date',
    ['Ngày đến: 01/05/2024', 'Ngày đi: 03/05/2024', 'In lúc 12/05/2024 08:30'],
  ],
  ['the receipt also shows a date in the future', ['Ngày: 20/09/2024', '12/05/2024']],
  [
    'the receipt also shows the arrival date of a guest',
    ['Check-in: 01/05/2024 14:00', 'Check-out: 12/05/2024'],
  ],
  [
    'the receipt also shows the departure date of a train or bus',
    ['Khởi hành: 20/05/2024 07:10', 'Ngày xuất vé / Issued: 12/05/2024'],
  ],
  [
    'the receipt also shows an expiry date with its label in another cell',
    ['HSD:', '01/05/2024', '12/05/2024'],
  ],
])('finds the purchase date on the receipt: %s', (_, lines) => {
  expect(dayIn(...lines)).toBe('2024-05-12');
});

test.each([-2, 0, 2])('uses the check-out date on a hotel bill (photo tilted by %i degrees)', (tilt) => {
  const bill = ocrLinesFromText('Check-in      10/05/2024\nCheck-out     12/05/2024', { tilt });
  expect(receiptDate(bill, now)?.date.slice(0, 10)).toBe('2024-05-12');
});

test('uses the first purchase date on the receipt', () => {
  expect(dayIn('01/05/2024', 'Ngày: 12/05/2024', 'Ngày lập: 13/05/2024')).toBe('2024-05-12');
  expect(receiptDate([{ text: 'Cảm ơn' }, { text: '12/05/2024', confidence: 1.4 }], now)).toEqual({
    date: '2024-05-12T00:00:00.000Z',
    confidence: 1,
    index: 1,
    priority: 0,
  });
});

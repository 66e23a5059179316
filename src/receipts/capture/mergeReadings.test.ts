import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { parseReceiptLines } from '../parser/parseReceipt';
import { mergeReadings } from './mergeReadings';

const read = (drawing: string, confidence?: number) =>
  parseReceiptLines(ocrLinesFromText(drawing, { confidence }), new Date('2024-06-01T12:00:00'));
const receiptText = (day: string, items: string, total: string) => `
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: ${day}
${items}
Tổng cộng:                     ${total}`;
const itemText = 'Bánh mì          2   15.000    30.000';
const prepared = read(receiptText('12/05/2024', itemText, ''));

it.each([
  ['no check if the items match the total', receiptText('12/05/2024', itemText, '30.000'), 30_000, false],
  ['two different dates', receiptText('13/05/2024', itemText, '30.000'), 30_000, true],
  ["items that don't match the total", receiptText('12/05/2024', itemText, '90.000'), 90_000, true],
  ['only a total in the second reading', 'Tổng cộng:      90.000', 90_000, true],
])('asks the user to check an uncertain receipt: %s', (_, photo, amount, needsReview) => {
  const joined = mergeReadings(prepared, read(photo, 0.99));
  expect(joined).toMatchObject({ amount, merchant: 'CỬA HÀNG MINH AN', needsReview });
  expect(joined.reviewReason).toEqual(needsReview ? expect.stringContaining('Hai lần đọc') : null);
});

it('keeps the first result if the second result has no total', () => {
  expect(mergeReadings(prepared, read('Bánh mì'))).toBe(prepared);
  const cutInHalf = read(receiptText('12/05/2024', itemText, '3'));
  const asked = { needsReview: true, reviewReason: expect.stringContaining('Hai lần đọc') };
  expect(mergeReadings(cutInHalf, read('Bánh mì'))).toMatchObject({ amount: 3, ...asked });
  expect(mergeReadings(cutInHalf, read(receiptText('12/05/2024', itemText, '30.000')))).toMatchObject({
    amount: 30_000,
    ...asked,
  });
});

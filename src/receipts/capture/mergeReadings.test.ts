import { receiptPaper } from '@/testing/ocrLinesFromText';
import { parseReceiptLines } from '../parser/parseReceipt';
import { joinReadings } from './mergeReadings';

const read = (drawing: string, confidence?: number) =>
  parseReceiptLines(receiptPaper(drawing, { confidence }), new Date('2024-06-01T12:00:00'));
const slip = (day: string, items: string, total: string) => `
        CỬA HÀNG MINH AN
        HÓA ĐƠN BÁN LẺ
Ngày: ${day}
${items}
Tổng cộng:                     ${total}`;
const bread = 'Bánh mì          2   15.000    30.000';
const prepared = read(slip('12/05/2024', bread, ''));

it.each([
  ['the items add up to the total', slip('12/05/2024', bread, '30.000'), 30_000, false],
  ['another day', slip('13/05/2024', bread, '30.000'), 30_000, true],
  ['nothing confirms the total', slip('12/05/2024', bread, '90.000'), 90_000, true],
  ['a total and hardly anything else', 'Tổng cộng:      90.000', 90_000, true],
])('asks where two readings differ, however sure they are: %s', (_, photo, amount, isAsked) => {
  const joined = joinReadings(prepared, read(photo, 0.99));
  expect(joined).toMatchObject({ amount, merchant: 'CỬA HÀNG MINH AN', needsReview: isAsked });
  expect(joined.reviewReason).toEqual(isAsked ? expect.stringContaining('Hai lần đọc') : null);
});

it('keeps the first reading when the second has no total either, and asks about a few dong', () => {
  expect(joinReadings(prepared, read('Bánh mì'))).toBe(prepared);
  const cutInHalf = read(slip('12/05/2024', bread, '3'));
  const asked = { needsReview: true, reviewReason: expect.stringContaining('Hai lần đọc') };
  expect(joinReadings(cutInHalf, read('Bánh mì'))).toMatchObject({ amount: 3, ...asked });
  expect(joinReadings(cutInHalf, read(slip('12/05/2024', bread, '30.000')))).toMatchObject({
    amount: 30_000,
    ...asked,
  });
});

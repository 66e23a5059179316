import type { CloudReceipt } from '@/src/session/apiReplies';
import { aTransaction } from '@/testing/records';
import type { ReceiptUpdateRequest } from '../library/saveReceiptCorrection';
import {
  changeLine,
  entryCorrections,
  type ReviewForm,
  reviewFormOf,
  reviewRequest,
  sumMismatch,
} from './receiptForm';

const receipt = {
  id: 'r',
  version: 7,
  merchant: null,
  detectedTotal: 100_000,
  purchasedAt: '2024-03-04T23:30:00.000Z',
  lineItems: [{ id: 'i', name: 'Phở', quantity: 3, unitPrice: 3333, total: 9999, confidence: 0.5 }],
} as unknown as CloudReceipt;
const form = reviewFormOf(receipt);
const [line] = form.lines;
const lines = (change: object) => ({ lines: [{ ...line!, ...change }] });

test('what was not touched stays as it is, to the minute', () => {
  const item = { name: 'Phở', quantity: 3, unitPrice: 3333, total: 9999, confidence: null };
  expect(reviewRequest(form, receipt)).toEqual({
    expectedVersion: 7,
    merchant: null,
    detectedTotal: 100_000,
    purchasedAt: receipt.purchasedAt,
    reviewRequired: false,
    lineItems: [item],
  });
  const changed = { ...form, day: '2024-02-29', total: '', merchant: ' Thìn ' };
  expect(reviewRequest(changed, receipt)).toMatchObject({
    purchasedAt: '2024-02-29T00:00:00.000Z',
    detectedTotal: null,
    merchant: 'Thìn',
  });
});

test('the day that somebody chose is the day that they find again, west of Greenwich too', () => {
  const zone = { timeZone: 'America/Los_Angeles' } as Intl.ResolvedDateTimeFormatOptions;
  jest.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(zone);
  const request = reviewRequest({ ...form, day: '2024-05-31' }, receipt) as ReceiptUpdateRequest;
  expect(reviewFormOf({ ...receipt, purchasedAt: request.purchasedAt }).day).toBe('2024-05-31');
  jest.restoreAllMocks();
});

test('an entry that could not follow its receipt to one day follows it to the next', () => {
  const entry = aTransaction({ occurredAt: '2024-03-20T05:00:00.000Z' });
  const correct = (day: string) =>
    entryCorrections(entry, receipt, reviewRequest({ ...form, day }, receipt) as ReceiptUpdateRequest);
  expect(correct('2024-03-21')).toEqual([expect.objectContaining({ occurredAt: expect.any(String) })]);
  expect([...correct('2024-03-20'), ...correct(form.day)]).toEqual([]);
});

const badItem = /^Kiểm tra tên, số lượng/;
test.each<[string, Partial<ReviewForm>, RegExp | null]>([
  ['a long name', { merchant: 'x'.repeat(161) }, /^Tên cửa hàng/],
  ['a total of nothing', { total: '0' }, /^Tổng hóa đơn phải/],
  ['a total above the ceiling', { total: '9000000000001' }, /^Tổng hóa đơn phải/],
  ['a day that does not exist', { day: '2024-02-30' }, /^Ngày mua không hợp lệ/],
  ['101 items', { lines: Array(101).fill(line) }, /^Một hóa đơn chỉ/],
  ['a total that is off by one', lines({ total: '10000' }), null],
  ['a total that is off by two', lines({ total: '10001' }), badItem],
  ['an item without a name', lines({ name: ' ' }), badItem],
  ['a decimal comma', lines({ quantity: '1,5', unitPrice: '' }), badItem],
  ['a decimal point', lines({ quantity: '1.5', unitPrice: '' }), null],
  ['a quantity of nothing', lines({ quantity: '', unitPrice: '' }), badItem],
  ['a unit price in words', lines({ unitPrice: 'ba' }), badItem],
])('%s', (_, change, problem) => {
  const request = reviewRequest({ ...form, ...change }, receipt);
  if (problem) expect(request).toMatch(problem);
  else expect(request).toMatchObject({ expectedVersion: 7 });
});

test('quantity and unit price make the total, until somebody types another one', () => {
  const changed = changeLine({ ...line!, unitPrice: '15000' }, { quantity: '2' });
  expect(changed.total).toBe('30000');
  expect(changeLine(changed, { total: '29000' }).total).toBe('29000');
  expect(changeLine(changed, { quantity: '' }).total).toBe('30000');
  expect(sumMismatch({ ...form, lines: [changed] })).toEqual({ lineTotal: 30_000, receiptTotal: 100_000 });
  expect(sumMismatch({ ...form, total: '' })).toBeNull();
});

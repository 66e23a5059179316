import type { CloudReceipt } from '@/src/session/apiReplies';
import { aTransaction } from '@/testing/records';
import type { ReceiptUpdateRequest } from '../library/saveReceiptCorrection';
import {
  buildReceiptUpdateRequest,
  createReceiptForm,
  getTotalMismatch,
  getTransactionCorrections,
  type ReceiptForm,
  updateFormItem,
} from './receiptForm';

const receipt = {
  id: 'r',
  version: 7,
  merchant: null,
  detectedTotal: 100_000,
  purchasedAt: '2024-03-04T23:30:00.000Z',
  lineItems: [{ id: 'i', name: 'Phở', quantity: 3, unitPrice: 3333, total: 9999, confidence: 0.5 }],
} as unknown as CloudReceipt;
const form = createReceiptForm(receipt);
const [item] = form.items;
const withItem = (change: object) => ({ items: [{ ...item!, ...change }] });

test("keeps the receipt values that the user didn't change", () => {
  const item = { name: 'Phở', quantity: 3, unitPrice: 3333, total: 9999, confidence: null };
  expect(buildReceiptUpdateRequest(form, receipt)).toEqual({
    expectedVersion: 7,
    merchant: null,
    detectedTotal: 100_000,
    purchasedAt: receipt.purchasedAt,
    reviewRequired: false,
    lineItems: [item],
  });
  const changed = { ...form, day: '2024-02-29', total: '', merchant: ' Thìn ' };
  expect(buildReceiptUpdateRequest(changed, receipt)).toMatchObject({
    purchasedAt: '2024-02-29T00:00:00.000Z',
    detectedTotal: null,
    merchant: 'Thìn',
  });
});

test('shows the same purchase day in every time zone', () => {
  const zone = { timeZone: 'America/Los_Angeles' } as Intl.ResolvedDateTimeFormatOptions;
  jest.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue(zone);
  const request = buildReceiptUpdateRequest({ ...form, day: '2024-05-31' }, receipt) as ReceiptUpdateRequest;
  expect(createReceiptForm({ ...receipt, purchasedAt: request.purchasedAt }).day).toBe('2024-05-31');
  jest.restoreAllMocks();
});

test('changes the transaction date if the user changes the receipt date', () => {
  const transaction = aTransaction({ occurredAt: '2024-03-20T05:00:00.000Z' });
  const getCorrections = (day: string) =>
    getTransactionCorrections(
      transaction,
      receipt,
      buildReceiptUpdateRequest({ ...form, day }, receipt) as ReceiptUpdateRequest,
    );
  expect(getCorrections('2024-03-21')).toEqual([expect.objectContaining({ occurredAt: expect.any(String) })]);
  expect([...getCorrections('2024-03-20'), ...getCorrections(form.day)]).toEqual([]);
});

const itemError = /^Kiểm tra tên, số lượng/;
test.each<[string, Partial<ReceiptForm>, RegExp | null]>([
  ['a name that is too long', { merchant: 'x'.repeat(161) }, /^Tên cửa hàng/],
  ['a total of 0', { total: '0' }, /^Tổng hóa đơn phải/],
  ['a total that is too large', { total: '9000000000001' }, /^Tổng hóa đơn phải/],
  ["a day that doesn't exist", { day: '2024-02-30' }, /^Ngày mua không hợp lệ/],
  ['more than 100 items', { items: Array(101).fill(item) }, /^Một hóa đơn chỉ/],
  ['an item total that differs by 1 dong is valid', withItem({ total: '10000' }), null],
  ['an item total that differs by 2 dong', withItem({ total: '10001' }), itemError],
  ['an item without a name', withItem({ name: ' ' }), itemError],
  ['a quantity with a decimal comma', withItem({ quantity: '1,5', unitPrice: '' }), itemError],
  ['a quantity with a decimal point is valid', withItem({ quantity: '1.5', unitPrice: '' }), null],
  ['an empty quantity', withItem({ quantity: '', unitPrice: '' }), itemError],
  ["a unit price that isn't a number", withItem({ unitPrice: 'ba' }), itemError],
])('rejects a receipt with invalid values: %s', (_, change, problem) => {
  const request = buildReceiptUpdateRequest({ ...form, ...change }, receipt);
  if (problem) expect(request).toMatch(problem);
  else expect(request).toMatchObject({ expectedVersion: 7 });
});

test('calculates the total of an item', () => {
  const changed = updateFormItem({ ...item!, unitPrice: '15000' }, { quantity: '2' });
  expect(changed.total).toBe('30000');
  expect(updateFormItem(changed, { total: '29000' }).total).toBe('29000');
  expect(updateFormItem(changed, { quantity: '' }).total).toBe('30000');
  expect(getTotalMismatch({ ...form, items: [changed] })).toEqual({
    lineTotal: 30_000,
    receiptTotal: 100_000,
  });
  expect(getTotalMismatch({ ...form, total: '' })).toBeNull();
});

import { canAttachParsedReceipt, canAttachReceipt } from './canAttachReceipt';
import type { ReceiptDraft, ReceiptLineItem } from './receiptTypes';

const now = new Date('2024-07-01T12:00:00');
const item = (total: number, confidence = 0.9): ReceiptLineItem => ({
  name: 'Bánh mì',
  quantity: 1,
  unitPrice: total,
  total,
  confidence,
});
const day = '2024-05-12T00:00:00.000Z';
const draft = (overrides: Partial<ReceiptDraft>): ReceiptDraft => ({
  rawText: '',
  merchant: null,
  amount: null,
  date: null,
  merchantConfidence: null,
  amountConfidence: null,
  dateConfidence: null,
  recognizedLineCount: 5,
  needsReview: false,
  reviewReason: null,
  lineItems: [],
  ...overrides,
});
const invoice = 'HÓA ĐƠN\nTiền hàng 100.000\nTiền thuế 8.000\nTiền thanh toán: 108000';

test.each<[string, Partial<ReceiptDraft>, boolean]>([
  ['only two lines', { merchant: 'A', amount: 1, date: day, recognizedLineCount: 2 }, false],
  ['merchant and total', { merchant: 'A', amount: 100_000 }, false],
  ['merchant, total and date', { merchant: 'A', amount: 100_000, date: day }, true],
  [
    'merchant, total and a misread date',
    { merchant: 'A', amount: 100_000, rawText: 'Ngày 78/09/2026' },
    true,
  ],
  [
    'merchant, total and an expiry date',
    { merchant: 'A', amount: 100_000, rawText: 'HSD 18/09/2026' },
    false,
  ],
  [
    'merchant, total and the summary of a VAT invoice',
    { merchant: 'A', amount: 108_000, rawText: invoice },
    true,
  ],
  [
    'a date and an item with high confidence',
    { rawText: 'Hóa  đơn', date: day, lineItems: [item(5_000, 0.7)] },
    true,
  ],
  [
    'a date and an item with low confidence',
    { rawText: 'Hóa  đơn', date: day, lineItems: [item(5_000, 0.65)] },
    false,
  ],
  [
    'no merchant, but items and a discount that match the total',
    { rawText: 'Giảm giá 10.000', amount: 100_000, lineItems: [item(60_000), item(50_000)] },
    true,
  ],
  [
    'no merchant, and items that do not match the total',
    { rawText: 'Giảm giá 10.000', amount: 110_000, lineItems: [item(60_000), item(50_000)] },
    false,
  ],
  [
    'no total, but a date and an item table',
    {
      rawText: 'Hóa đơn\nTên hàng\nSL\nĐơn giá\nThành tiền',
      merchant: 'A',
      date: day,
      lineItems: [item(60_000, 0.5), item(50_000, 0.5)],
    },
    true,
  ],
])('checks whether a receipt can be attached to a transaction: %s', (_, overrides, expected) => {
  expect(canAttachParsedReceipt(draft(overrides))).toBe(expected);
});

test.each([
  [
    'a payment from a digital wallet',
    'Thanh toán thành công\n55.000đ\nTài khoản nhận\nKem Bốn Mùa\n12/05/2024 19:14',
  ],
  ['a parking ticket', 'BÃI XE HỒ TÂY\nVÉ GỬI XE\n12/05/2024 19:44\nPhí: 5.000đ / xe'],
])('accepts other proofs of payment as receipts: %s', (_, rawText) => {
  expect(canAttachReceipt({ rawText }, now)).toBe(true);
});

test('rejects a stored receipt that does not show a purchase', () => {
  const rawText = 'CỬA HÀNG MINH AN\nNgày 12/05/2024\nBánh mì 30.000\nTổng cộng 30.000';
  expect(canAttachReceipt({ rawText }, now)).toBe(true);
  expect(canAttachReceipt({ rawText: null, merchant: 'A', amount: 1, date: day }, now)).toBe(false);

  const record = { merchant: 'A', amount: 30_000, recognizedLineCount: 4, lineItems: [item(30_000)] };
  expect(canAttachReceipt({ ...record, rawText }, now)).toBe(true);
  expect(canAttachReceipt({ ...record, rawText, merchant: null }, now)).toBe(false);
  expect(canAttachReceipt({ ...record, rawText: 'Tổng cộng 30.000' }, now)).toBe(false);
});

/*
 * Checks which stored transaction requests are accepted, what is filled in or dropped, and how the
 * length limits count characters.
 */
import { parseReceiptRequest, receiptRequestTextError } from './receiptRequest';

const request = {
  title: ' Phở ',
  amount: 90_000,
  kind: 'expense',
  accountId: 'cash',
  occurredAt: '2026-03-02T05:00:00.000Z',
};

test('removes unknown fields from a transaction', () => {
  const kept = parseReceiptRequest({ ...request, photo: 'no field of it' });
  // Comparing the JSON text also checks the defaults for `categoryId` and `note`, and that the
  // spaces around the title are kept.
  expect(JSON.stringify(kept)).toBe(
    '{"title":" Phở ","amount":90000,"kind":"expense","accountId":"cash","categoryId":null,' +
      '"occurredAt":"2026-03-02T05:00:00.000Z","note":""}',
  );
});

// Each case replaces or adds one field of a valid request, so only that field can cause the error.
// The long texts are one character over their limits of 160 and 2000.
test.each([
  { title: '  ' },
  { title: 'a'.repeat(161) },
  { amount: 0 },
  { amount: 1.5 },
  { amount: 9_000_000_000_001 },
  { kind: 'transfer' },
  { accountId: '' },
  { categoryId: 7 },
  { occurredAt: 'hôm qua' },
  { note: 'a'.repeat(2001) },
])('rejects an invalid transaction: %j', (wrong) => {
  expect(() => parseReceiptRequest({ ...request, ...wrong })).toThrow('Invalid receipt request');
});

test('counts an emoji as one character', () => {
  // This emoji takes two UTF-16 units, so 160 of them have a `length` of 320 but still fit. The
  // spaces around the title aren't counted.
  expect(receiptRequestTextError(` ${'🍜'.repeat(160)} `, '🍜'.repeat(2000))).toBeNull();
  expect(receiptRequestTextError('🍜'.repeat(161), '')).toBe('Nội dung giao dịch tối đa 160 ký tự.');
  expect(receiptRequestTextError('', '🍜'.repeat(2001))).toBe('Ghi chú giao dịch tối đa 2.000 ký tự.');
});

import { isSameReceipt, mayBeSamePurchase, type PhotographedReceipt } from './isSameReceipt';

const coffee: PhotographedReceipt = {
  id: 'first',
  userId: 'lan',
  merchant: 'QUÁN CÀ PHÊ HOA',
  amount: 35_000,
  purchasedAt: '2026-03-02T05:00:00.000Z',
  rawText: 'QUÁN CÀ PHÊ HOA\nSố HĐ: 0041 08:12\nCà phê sữa 1 35.000\nTổng cộng 35.000',
  lineItems: [{ name: 'Cà phê sữa', quantity: 1, total: 35_000 }],
  createdAt: '2026-03-02T08:15:00.000Z',
  transactionRequest: null,
};
const rereadText = coffee.rawText!.replace('Số HĐ', 'Sô HD');

test.each<[string, Partial<PhotographedReceipt>, boolean]>([
  ['a misread letter', { rawText: rereadText, merchant: 'QUÁN CÀ PHÊ HÒA' }, true],
  ['different times', { rawText: rereadText.replace('08:12', '14:30') }, false],
  [
    'different items with the same price',
    { lineItems: [{ name: 'Trà đào', quantity: 1, total: 35_000 }] },
    false,
  ],
  ['a merchant name that the user changed', { merchant: 'Cà phê với Lan' }, false],
  ['a total that the user corrected', { amount: 17_500 }, false],
  ['different days', { purchasedAt: '2026-03-03T05:00:00.000Z' }, false],
  ['photos that were taken hours apart', { createdAt: '2026-03-02T10:15:00.000Z' }, false],
  ['one photo without text', { rawText: null }, false],
])('detects whether two photos show the same receipt: %s', (_, other, same) => {
  expect(isSameReceipt(coffee, { ...coffee, id: 'second', ...other })).toBe(same);
});

test('finds a duplicate receipt after the user corrects the total', () => {
  const misread = { ...coffee, id: 'second', amount: 85_000 };
  const corrected = { ...misread, transactionRequest: { amount: 35_000, occurredAt: coffee.purchasedAt! } };
  const isKnown = [misread, corrected].map((other) => mayBeSamePurchase(coffee, other));
  expect(isKnown).toEqual([false, true]);
});

import { isSamePaper, mayBeSamePurchase, type PhotographedPaper } from './isSameReceipt';

const coffee: PhotographedPaper = {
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
const reread = coffee.rawText!.replace('Số HĐ', 'Sô HD');

test.each<[string, Partial<PhotographedPaper>, boolean]>([
  ['a letter was read differently', { rawText: reread, merchant: 'QUÁN CÀ PHÊ HÒA' }, true],
  ['the second coffee has another time', { rawText: reread.replace('08:12', '14:30') }, false],
  ['other goods cost the same', { lineItems: [{ name: 'Trà đào', quantity: 1, total: 35_000 }] }, false],
  ['its name was typed', { merchant: 'Cà phê với Lan' }, false],
  ['its total was corrected', { amount: 17_500 }, false],
  ['it was bought another day', { purchasedAt: '2026-03-03T05:00:00.000Z' }, false],
  ['it was photographed hours later', { createdAt: '2026-03-02T10:15:00.000Z' }, false],
  ['nothing was read from it', { rawText: null }, false],
])('one paper or two, when %s', (_, other, same) => {
  expect(isSamePaper(coffee, { ...coffee, id: 'second', ...other })).toBe(same);
});

test('a purchase is known again by a total that was put right in the form', () => {
  const misread = { ...coffee, id: 'second', amount: 85_000 };
  const corrected = { ...misread, transactionRequest: { amount: 35_000, occurredAt: coffee.purchasedAt! } };
  const isKnown = [misread, corrected].map((other) => mayBeSamePurchase(coffee, other));
  expect(isKnown).toEqual([false, true]);
});

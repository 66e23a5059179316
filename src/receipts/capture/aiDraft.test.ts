import type { AiReceiptItem, AiReceiptResult } from '@/src/session/apiReplies';
import { parseReceiptText } from '../parser/parseReceipt';
import {
  aiLineToDraftLine,
  aiResultToDraft,
  itemsMatchTotal,
  itemsMismatchReason,
  needsAiReading,
} from './aiDraft';

const aiItem = (
  quantity: number | null,
  unitPrice: number | null,
  lineTotal: number | null,
): AiReceiptItem => ({
  name: ' Phở ',
  quantity,
  unitPrice,
  lineTotal,
});

it.each([
  [aiItem(2, 15_000, 30_000), [2, 15_000, 30_000, 0.95]],
  [aiItem(2, 15_000, 31_000), [2, 15_000, 31_000, 0.5]],
  [aiItem(3, null, 10_000), [3, 3_333, 10_000, 0.75]],
  [aiItem(0, null, 10_000), [0, 10_000, 10_000, 0.75]],
  [aiItem(null, 12_000, 30_000), [2.5, 12_000, 30_000, 0.6]],
  [aiItem(null, 3_333, 9_999.5), [3, 3_333, 9_999.5, 0.6]],
  [aiItem(null, 0, 30_000), [1, 0, 30_000, 0.6]],
  [aiItem(null, null, 30_000), [1, 30_000, 30_000, 0.55]],
  [aiItem(2, 1_500.5, null), [2, 1_500.5, 3_001, 0.6]],
  [aiItem(2, 0, null), null],
  [aiItem(1, 0, 0), null],
  [aiItem(1, 5_000, 0), [1, 5_000, 0, 0.5]],
  [aiItem(null, null, 0), null],
  [aiItem(2, null, null), null],
  [{ ...aiItem(1, 1_000, 1_000), name: ' ' }, null],
  [{ ...aiItem(1, 1_000, 1_000), name: null }, null],
])('calculates a missing price or quantity: %j', (item, expected) => {
  const [quantity, unitPrice, total, confidence] = expected ?? [];
  expect(aiLineToDraftLine(item)).toEqual(
    expected && { name: 'Phở', quantity, unitPrice, total, confidence },
  );
});

const result: AiReceiptResult = {
  isPurchaseDocument: true,
  merchant: ' Phở Hùng ',
  total: 60_000,
  date: '2024-05-12',
  currency: 'VND',
  items: [aiItem(2, 30_000, 60_000)],
  unreadable: false,
};

it.each([
  ['no problem, no warning', {}, null],
  [
    'a photo without a receipt',
    { isPurchaseDocument: false, total: null },
    'Ảnh không giống hóa đơn mua hàng. Hãy kiểm tra lại.',
  ],
  ['no total', { total: 0 }, 'Chưa đọc được tổng tiền.'],
  ['no date', { date: null }, 'Chưa đọc được ngày hóa đơn.'],
  ["items that don't add up to the total", { total: 90_000 }, itemsMismatchReason],
  [
    'an uncertain item',
    { items: [aiItem(null, null, 60_000)] },
    'Có món chưa chắc chắn số lượng hoặc đơn giá.',
  ],
  ['a partly unreadable receipt', { unreadable: true }, 'Một phần hóa đơn bị mờ hoặc bị cắt.'],
])('warns the user if a receipt has a problem: %s', (_, change, reviewReason) => {
  const draft = aiResultToDraft({ ...result, ...change });
  expect(draft).toMatchObject({ merchant: 'Phở Hùng', reviewReason, needsReview: reviewReason !== null });
});

it('warns about a receipt in a foreign currency', () => {
  const dollars = aiResultToDraft({ ...result, currency: 'USD' });
  expect(dollars).toMatchObject({ currency: 'USD', needsReview: true, reviewReason: null });
  expect(dollars.currencyWarning).toContain('Hóa đơn dùng USD.');
  expect(aiResultToDraft({ ...result, currency: 'usd' })).toMatchObject({
    currency: 'VND',
    currencyWarning: null,
  });
});

it.each([
  [41_520.4, 41_520],
  [0.4, null],
])('rounds the receipt total %d to %s dong', (total, amount) => {
  expect(aiResultToDraft({ ...result, total }).amount).toBe(amount);
});

it('accepts a total that includes a tax, a fee or a discount', () => {
  const items = [aiLineToDraftLine(aiItem(1, 95_000, 95_000))!];
  const matches = (change: Partial<AiReceiptResult>) => itemsMatchTotal({ ...result, ...change }, items);
  expect(matches({ total: 90_000, discount: 5_000 })).toBe(true);
  expect(matches({ total: 105_000, tax: 8_000, fee: 2_000 })).toBe(true);
  expect(matches({ total: 100_000, discount: 5_000, tax: 10_000 })).toBe(true);
  expect(matches({ total: 90_000 })).toBe(false);
});

it("uses the AI only if the device can't read the receipt well", () => {
  const draft = {
    ...parseReceiptText('CỬA HÀNG MINH AN\nNgày: 12/05/2024\nTổng cộng: 60.000'),
    needsReview: false,
    lineItems: [{ name: 'Phở', quantity: 2, unitPrice: 30_000, total: 60_000, confidence: 0.8 }],
  };
  const doubts = [
    { needsReview: true },
    { merchant: ' ' },
    { amount: null },
    { date: null },
    { lineItems: [] },
    { lineItems: [{ ...draft.lineItems[0]!, confidence: 0.69 }] },
    { lineItems: [{ ...draft.lineItems[0]!, total: 61_000 }] },
  ];
  expect(needsAiReading(draft)).toBe(false);
  expect(needsAiReading(draft, true)).toBe(true);
  expect(doubts.map((doubt) => needsAiReading({ ...draft, ...doubt }))).toEqual(doubts.map(() => true));
});

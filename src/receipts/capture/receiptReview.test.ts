import { localCalendarDay } from '@/src/i18n/format';
import type { AiReceiptResult } from '@/src/session/apiReplies';
import type { ReceiptDraft } from '../parser/receiptTypes';
import {
  createEmptyReview,
  createReviewFromAi,
  createReviewFromScan,
  emptyReading,
  getReviewError,
} from './receiptReview';

jest.useFakeTimers({ now: new Date(2024, 4, 31) });

const noon = (day: string) => new Date(`${day}T12:00:00`).toISOString();
const tea = { name: 'Trà đào', quantity: 2, unitPrice: 1500, total: 3000, confidence: 0.9 };
const freeItem = { ...tea, name: 'Khăn lạnh', unitPrice: 0, total: 0 };
const draft: ReceiptDraft = {
  rawText: 'QUÁN TRÀ\nTổng cộng 3.000',
  merchant: 'QUÁN TRÀ',
  amount: 3000,
  date: '2024-05-06T00:00:00.000Z',
  merchantConfidence: 0.8,
  amountConfidence: 0.9,
  dateConfidence: 0.9,
  recognizedLineCount: 5,
  needsReview: false,
  reviewReason: null,
  lineItems: [tea, freeItem],
};
const scan = (fields: Partial<ReceiptDraft> = {}, budgetExceeded = false, chosenDay: string | null = null) =>
  createReviewFromScan({ draft: { ...draft, ...fields }, budgetExceeded }, chosenDay);

test('shows no warning if the receipt was read completely', () => {
  expect(scan({}, false, '2024-05-01')).toEqual({
    review: {
      title: 'QUÁN TRÀ',
      amount: '3000',
      items: [tea],
      occurredAt: noon('2024-05-06'),
      hasDate: true,
      provider: 'ml-kit',
      confidence: 0.9,
      needsReview: false,
      rawText: draft.rawText,
      currencyWarning: null,
    },
    message: null,
  });
});

const nothing = { amount: null, date: null, lineItems: [] };
test.each([
  [
    scan({ ...nothing, needsReview: true, reviewReason: 'Mờ.' }, true),
    'Chưa đọc hết ảnh. Hãy kiểm tra hoặc chụp lại.',
  ],
  [scan({ ...nothing, needsReview: true, reviewReason: 'Mờ.' }), 'Chưa đọc được tổng tiền.'],
  [scan({ date: null, needsReview: true, reviewReason: 'Mờ.' }), 'Mờ.'],
  [scan({ date: null, needsReview: true }), 'Có thông tin cần kiểm tra.'],
  [scan({ date: null, lineItems: [] }), 'Chưa đọc được ngày hóa đơn.'],
  [scan({ lineItems: [] }), 'Chưa đọc được chi tiết sản phẩm.'],
])('shows only the most important warning', ({ message }, expected) => {
  expect(message).toBe(expected);
});

test('uses the selected day if the receipt has no date', () => {
  const { review } = scan({ date: null }, false, '2024-05-01');
  expect(review).toMatchObject({ occurredAt: noon('2024-05-01'), hasDate: true, needsReview: true });
  expect(scan({ date: null }).review.hasDate).toBe(false);
});

test.each([
  ['no warning after 31 days', '2024-04-30', null, null],
  ['a warning after 32 days', '2024-04-29', null, 'Hóa đơn đã hơn một tháng. Hãy kiểm tra ngày mua.'],
  ['no warning if the user chose the date', '2024-04-29', '2024-04-29', null],
])('warns about an old purchase date: %s', (_, day, chosenDay, doubt) => {
  const { review, message } = scan({ date: `${day}T00:00:00.000Z` }, false, chosenDay);
  expect([message, review.needsReview]).toEqual([doubt, doubt !== null]);
  expect(review.occurredAt).toBe(noon(day));
});

test.each([
  ['tomorrow is accepted', 1, true],
  ['a later day is ignored', 2, false],
])('ignores a purchase date after tomorrow: %s', (_, days, isRead) => {
  const now = new Date();
  const day = localCalendarDay(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
  const { review, message } = scan({ date: `${day}T00:00:00.000Z` });
  expect(review).toMatchObject({ hasDate: isRead, needsReview: !isRead });
  expect(localCalendarDay(new Date(review.occurredAt))).toBe(isRead ? day : localCalendarDay(now));
  expect(message).toBe(isRead ? null : 'Chưa đọc được ngày hóa đơn.');
});

const aiReply: AiReceiptResult = {
  isPurchaseDocument: true,
  merchant: ' Quán Trà ',
  total: 3000,
  date: '2024-05-06',
  currency: 'VND',
  items: [{ name: 'Trà đào', quantity: 1, unitPrice: 3000, lineTotal: 3000 }],
  unreadable: false,
};

test("adds values that the AI couldn't read", () => {
  const before = scan().review;
  expect(createReviewFromAi(before, aiReply, emptyReading, null)).toEqual({
    review: {
      ...before,
      title: 'Quán Trà',
      items: [{ name: 'Trà đào', quantity: 1, unitPrice: 3000, total: 3000, confidence: 0.95 }],
      provider: 'gemini',
    },
    message: null,
  });
  // The device misread a letter as a dollar sign.
  const misread = { ...before, currencyWarning: 'Ngoại tệ.' };
  expect(createReviewFromAi(misread, aiReply, draft, null).review.currencyWarning).toBeNull();
  // An invalid date must not be used as the day of the receipt.
  const incompleteReply = { ...aiReply, merchant: null, total: null, date: 'hôm qua', items: [] };
  const { review } = createReviewFromAi(before, incompleteReply, draft, null);
  expect(review).toMatchObject({ title: 'QUÁN TRÀ', amount: '3000', items: [tea], confidence: 0.6 });
  expect(review.occurredAt).toBe(noon('2024-05-06'));
  const emptyResult = createReviewFromAi(
    createEmptyReview(null),
    { ...incompleteReply, currency: 'USD' },
    emptyReading,
    null,
  );
  expect(emptyResult.review).toMatchObject({ amount: '', hasDate: false, needsReview: true });
  expect(emptyResult.review.currencyWarning).toContain('USD');
});

const differenceMessage =
  'Hai lần đọc ảnh cho kết quả khác nhau. Hãy đối chiếu tổng tiền và ngày với hóa đơn.';
const oldReceiptMessage = 'Hóa đơn đã hơn một tháng. Hãy kiểm tra ngày mua.';
test.each([
  ['the device reads a different total', 300, '2024-05-06', draft, differenceMessage],
  ['the device reads a different date', 3000, '2024-05-05', draft, differenceMessage],
  [
    'the AI reads a different date, which is very old',
    3000,
    '2023-05-06',
    draft,
    `${differenceMessage} ${oldReceiptMessage}`,
  ],
  ['only the AI reads a date, which is very old', 3000, '2023-05-06', emptyReading, oldReceiptMessage],
])('asks the user to check an uncertain AI result: %s', (_, total, date, local, doubt) => {
  const reply = { ...aiReply, items: [], total, date };
  const { review, message } = createReviewFromAi(scan().review, reply, local, null);
  expect(review).toMatchObject({ amount: String(total), occurredAt: noon(date), needsReview: true });
  expect(message).toBe(doubt);
});

test.each([
  ['usd', 40],
  ['', 40],
  ['VND', 40.5],
])('keeps the currency warning if the AI returns an invalid amount: %j %d', (currency, total) => {
  const dollars = { ...scan().review, currencyWarning: 'Ngoại tệ.' };
  const { review } = createReviewFromAi(dollars, { ...aiReply, currency, total }, draft, null);
  expect(review).toMatchObject({ currencyWarning: 'Ngoại tệ.', needsReview: true });
});

test.each([
  [{ currencyWarning: 'Ngoại tệ.', title: '' }, 'Ngoại tệ.'],
  [{ title: '  ' }, 'Nhập tên cửa hàng hoặc nội dung giao dịch.'],
  [{ amount: '0' }, 'Nhập tổng tiền hợp lệ trước khi tiếp tục.'],
  [{ amount: '12a' }, 'Nhập tổng tiền hợp lệ trước khi tiếp tục.'],
  [{ items: [{ ...tea, name: ' ' }] }, 'Hãy kiểm tra tên,'],
  [{ items: [freeItem] }, 'Hãy kiểm tra tên,'],
  [{ items: [{ ...tea, total: 3002 }] }, 'Hãy kiểm tra tên,'],
  [{ items: [{ ...tea, total: 3001 }] }, null],
])('checks whether the receipt values are valid: %j', (fields, expected) => {
  const reason = getReviewError({ ...scan().review, ...fields });
  expect(reason?.slice(0, expected?.length) ?? null).toBe(expected);
});

import { getTexts } from '@/src/i18n/catalog';
import { translator } from '@/src/i18n/translator';
import { figmaCopy, renderTransactionNotice, type TransactionTextKey } from './transactionCopy';

test.each<
  [string | undefined, TransactionTextKey, Record<string, string | number | null> | undefined, string]
>([
  ['vi', 'monthTitle', { month: 3, year: 2024 }, 'Tháng 3, 2024'],
  ['en', 'monthTitle', { month: 3, year: 2024 }, '3/2024'],
  ['fr', 'monthTitle', { month: 0, year: 2024 }, 'Tháng 0, 2024'],
  [undefined, 'selectedN', undefined, 'Đã chọn '],
  ['vi', 'selectedN', { count: null }, 'Đã chọn '],
  ['en', 'reviewHeadline', { count: 1 }, '1 entry needs a look'],
  ['en', 'reviewHeadline', { count: 2 }, '2 entries need a look'],
  [
    'vi',
    'overBody',
    { name: '$& {{amount}}', amount: '5 ₫' },
    '$& {{amount}} chỉ còn 5 ₫. Giảm số tiền hoặc chọn ví khác.',
  ],
  [
    'vi',
    'refundHint',
    { category: 'Ăn uống', amount: '5 ₫' },
    'Khoản hoàn sẽ trừ vào chi tiêu Ăn uống tháng này, túi Ăn uống được cộng lại 5 ₫.',
  ],
])('translates texts into the language "%s"', (language, key, values, text) => {
  expect(figmaCopy(language, key, values)).toBe(text);
});

test('the transaction screens have 116 texts', () => {
  expect(Object.keys(getTexts('transactionScreens'))).toHaveLength(116);
});

test('shows a message in the chosen language', () => {
  const render = (notice: Parameters<typeof renderTransactionNotice>[0], language: 'vi' | 'en') =>
    renderTransactionNotice(notice, language, translator('transactions', language), { count: 2 });
  expect(render('Hãy nhập nội dung giao dịch.', 'en')).toBe('Enter a transaction description.');
  expect(render('pendingChanges', 'en')).toBe('Saved on this device: 2 changes');
  expect(render('Một câu: chưa ai dịch.', 'en')).toBe('Một câu: chưa ai dịch.');
  expect(render({ key: 'refundLimit', money: 150_000, values: { amount: 'x' } }, 'en')).toBe(
    'The refund amount must be from 1 to ₫150,000.',
  );
});

import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { getTexts, type Namespace } from './catalog';
import { i18n, translator, useTranslation } from './translator';

test.each<[string, Namespace, string, Parameters<ReturnType<typeof translator>>[1], string, string]>([
  ['a text', 'translation', 'save', {}, 'Lưu', 'Save'],
  ['a text whose key is Vietnamese', 'common', 'Thử lại', {}, 'Thử lại', 'Retry'],
  ['a text with a dot in its key', 'conflicts', 'field.amount', {}, 'Số tiền', 'Amount'],
  [
    'a text with a colon in its key',
    'management',
    'Ví dụ: Ăn uống',
    {},
    'Ví dụ: Ăn uống',
    'Example: Food and drinks',
  ],
  ['a text whose key differs from another one only in accents', 'common', 'Huỷ', {}, 'Huỷ', 'Cancel'],
  ['a text with the count 1', 'translation', 'items', { count: 1 }, '1 giao dịch', '1 transaction'],
  ['a text with the count 0', 'translation', 'items', { count: 0 }, '0 giao dịch', '0 transactions'],
  ['a text with the count -1', 'translation', 'items', { count: -1 }, '-1 giao dịch', '-1 transactions'],
  ['a text with the count 1.5', 'translation', 'items', { count: 1.5 }, '1.5 giao dịch', '1.5 transactions'],
  [
    'a text with the count 1000',
    'translation',
    'items',
    { count: 1000 },
    '1000 giao dịch',
    '1000 transactions',
  ],
  ['a text without plural forms', 'common', 'Tuần {{week}}', { week: 2, count: 2 }, 'Tuần 2', 'Week 2'],
  ['a text with a missing value', 'translation', 'greeting', {}, 'Xin chào, {{name}}', 'Hello, {{name}}'],
  ['a text with the value null', 'translation', 'greeting', { name: null }, 'Xin chào, ', 'Hello, '],
  [
    'a text with special characters in a value',
    'translation',
    'greeting',
    { name: "A$&B$'" },
    "Xin chào, A$&B$'",
    "Hello, A$&B$'",
  ],
  [
    'a text with a placeholder as a value',
    'translation',
    'greeting',
    { name: '{{name}}' },
    'Xin chào, {{name}}',
    'Hello, {{name}}',
  ],
  [
    'a text with HTML in a value',
    'translation',
    'greeting',
    { name: '<b>&' },
    'Xin chào, <b>&',
    'Hello, <b>&',
  ],
  ['an unknown key', 'common', 'Xin cảm ơn', {}, 'Xin cảm ơn', 'Xin cảm ơn'],
  ['the unknown key "constructor"', 'common', 'constructor', {}, 'constructor', 'constructor'],
  [
    'an unknown key with a default value',
    'budgets',
    'back',
    { defaultValue: 'Quay lại' },
    'Quay lại',
    'Quay lại',
  ],
  ['a known key with a default value', 'budgets', 'title', { defaultValue: 'Túi' }, 'Ngân sách', 'Budgets'],
  ['a text from another namespace', 'learning', 'Thử lại', { ns: 'common' }, 'Thử lại', 'Retry'],
  ['a text that only one namespace has', 'profile', 'Quản lý hóa đơn', {}, 'Quản lý hóa đơn', 'Manage bills'],
])('translates texts into Vietnamese and English: %s', (_, namespace, key, params, vietnamese, english) => {
  expect(translator(namespace, 'vi')(key, params)).toBe(vietnamese);
  expect(translator(namespace, 'en')(key, params)).toBe(english);
});

test('a Vietnamese text can have different singular and plural forms', () => {
  const t = translator('forecast', 'vi');
  expect(t('method', { count: 1 })).not.toContain('trung vị');
  expect(t('method', { count: 2 })).toContain('trung vị');
});

test('shows the Vietnamese text if the English text is missing', () => {
  getTexts('common').newText = { vi: 'Chữ mới' };
  expect(translator('common', 'en')<string>('newText')).toBe('Chữ mới');
});

function RetryLabel() {
  const { t } = useTranslation('common');
  return <Text>{t('Thử lại')}</Text>;
}

test('updates the texts on the screen when the language changes', async () => {
  await render(<RetryLabel />);
  expect(screen.getByText('Thử lại')).toBeTruthy();
  await act(() => i18n.setLanguage('en'));
  expect(screen.getByText('Retry')).toBeTruthy();
  await act(() => i18n.setLanguage('vi'));
  expect(screen.getByText('Thử lại')).toBeTruthy();
});

import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { type Namespace, textsOf } from './catalog';
import { i18n, translator, useTranslation } from './translator';

test.each<[string, Namespace, string, Parameters<ReturnType<typeof translator>>[1], string, string]>([
  ['a plain key', 'translation', 'save', {}, 'Lưu', 'Save'],
  ['a phrase is its own Vietnamese', 'common', 'Thử lại', {}, 'Thử lại', 'Retry'],
  ['dots and colons belong to the key', 'conflicts', 'field.amount', {}, 'Số tiền', 'Amount'],
  ['colons too', 'management', 'Ví dụ: Ăn uống', {}, 'Ví dụ: Ăn uống', 'Example: Food and drinks'],
  ['spellings differ', 'common', 'Huỷ', {}, 'Huỷ', 'Cancel'],
  ['one', 'translation', 'items', { count: 1 }, '1 giao dịch', '1 transaction'],
  ['none', 'translation', 'items', { count: 0 }, '0 giao dịch', '0 transactions'],
  ['minus one is many', 'translation', 'items', { count: -1 }, '-1 giao dịch', '-1 transactions'],
  ['a fraction', 'translation', 'items', { count: 1.5 }, '1.5 giao dịch', '1.5 transactions'],
  [
    'thousands stay ungrouped',
    'translation',
    'items',
    { count: 1000 },
    '1000 giao dịch',
    '1000 transactions',
  ],
  ['a count without plural forms', 'common', 'Tuần {{week}}', { week: 2, count: 2 }, 'Tuần 2', 'Week 2'],
  ['a value that nobody gave', 'translation', 'greeting', {}, 'Xin chào, {{name}}', 'Hello, {{name}}'],
  ['an empty value', 'translation', 'greeting', { name: null }, 'Xin chào, ', 'Hello, '],
  [
    'signs of String.replace',
    'translation',
    'greeting',
    { name: "A$&B$'" },
    "Xin chào, A$&B$'",
    "Hello, A$&B$'",
  ],
  [
    'a name like a placeholder',
    'translation',
    'greeting',
    { name: '{{name}}' },
    'Xin chào, {{name}}',
    'Hello, {{name}}',
  ],
  ['a name like markup', 'translation', 'greeting', { name: '<b>&' }, 'Xin chào, <b>&', 'Hello, <b>&'],
  ['an unknown key', 'common', 'Xin cảm ơn', {}, 'Xin cảm ơn', 'Xin cảm ơn'],
  ['a name from every object', 'common', 'constructor', {}, 'constructor', 'constructor'],
  ['a default', 'budgets', 'back', { defaultValue: 'Quay lại' }, 'Quay lại', 'Quay lại'],
  ['no default where there is a text', 'budgets', 'title', { defaultValue: 'Túi' }, 'Ngân sách', 'Budgets'],
  ['another namespace', 'learning', 'Thử lại', { ns: 'common' }, 'Thử lại', 'Retry'],
  ['each namespace has its own words', 'profile', 'Quản lý hóa đơn', {}, 'Quản lý hóa đơn', 'Manage bills'],
])('%s', (_, namespace, key, params, vietnamese, english) => {
  expect(translator(namespace, 'vi')(key, params)).toBe(vietnamese);
  expect(translator(namespace, 'en')(key, params)).toBe(english);
});

test('one month of history has a sentence of its own, in Vietnamese too', () => {
  const t = translator('forecast', 'vi');
  expect(t('method', { count: 1 })).not.toContain('trung vị');
  expect(t('method', { count: 2 })).toContain('trung vị');
});

test('a text that only Vietnamese has is shown in Vietnamese', () => {
  textsOf('common').newText = { vi: 'Chữ mới' };
  expect(translator('common', 'en')<string>('newText')).toBe('Chữ mới');
});

function Retry() {
  const { t } = useTranslation('common');
  return <Text>{t('Thử lại')}</Text>;
}

test('what stands on the screen follows a switch of language', async () => {
  await render(<Retry />);
  expect(screen.getByText('Thử lại')).toBeTruthy();
  await act(() => i18n.switchTo('en'));
  expect(screen.getByText('Retry')).toBeTruthy();
  await act(() => i18n.switchTo('vi'));
  expect(screen.getByText('Thử lại')).toBeTruthy();
});

import { addDays } from '@/src/ledger/timeZoneDays';
import type { Keepsake } from './keepsake';
import {
  filterKeepsakes,
  getUsedCategories,
  getWarrantyDaysLeft,
  keepsakeCollectionState,
} from './keepsakeCollectionState';

const createItem = (title: string, category: string, note = '') => ({ title, category, note }) as Keepsake;
const items = [
  createItem('Áo dài', 'Trang phục', 'may ở HỘI AN'),
  createItem('Điện thoại', 'Công nghệ'),
  createItem('Vé tàu', 'Khác'),
];

test.each([
  [null, '', ['Áo dài', 'Điện thoại', 'Vé tàu']],
  ['Công nghệ', '', ['Điện thoại']],
  [null, 'ĐIỆN', ['Điện thoại']],
  [null, 'trang phục may', ['Áo dài']],
  [null, 'hội an', ['Áo dài']],
  ['Khác', 'hội an', []],
])('filters keepsakes by category and search text: %s, "%s"', (filter, search, titles) => {
  expect(filterKeepsakes(items, filter, search).map(({ title }) => title)).toEqual(titles);
});

test('shows only categories that contain keepsakes', () => {
  expect(getUsedCategories(items)).toEqual(['Khác', 'Công nghệ', 'Trang phục']);
});

test.each([
  ['items', true, true, 1, 'x'],
  ['loading', true, false, 0, 'x'],
  ['error', false, true, 0, 'x'],
  ['no-results', false, false, 0, 'x'],
  ['empty', false, false, 0, ' '],
])('detects whether the keepsake list is loading or empty: %s', (state, loading, failed, count, search) => {
  expect(keepsakeCollectionState(loading, failed, count, search)).toBe(state);
});

test.each([
  [-1, null],
  [0, 1],
  [89, 90],
  [90, null],
])('calculates the remaining days of a warranty: %i', (days, expected) => {
  const lateInTheEvening = new Date(2026, 2, 2, 23, 30);
  expect(getWarrantyDaysLeft(addDays('2026-03-02', days), lateInTheEvening)).toBe(expected);
});

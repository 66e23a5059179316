import { addDays } from '@/src/ledger/timeZoneDays';
import type { Keepsake } from './keepsake';
import {
  categoriesIn,
  keepsakeCollectionState,
  visibleKeepsakes,
  warrantyDaysLeft,
} from './keepsakeCollectionState';

const itemOf = (title: string, category: string, note = '') => ({ title, category, note }) as Keepsake;
const items = [
  itemOf('Áo dài', 'Trang phục', 'may ở HỘI AN'),
  itemOf('Điện thoại', 'Công nghệ'),
  itemOf('Vé tàu', 'Khác'),
];

test.each([
  [null, '', ['Áo dài', 'Điện thoại', 'Vé tàu']],
  ['Công nghệ', '', ['Điện thoại']],
  [null, 'ĐIỆN', ['Điện thoại']],
  [null, 'trang phục may', ['Áo dài']],
  [null, 'hội an', ['Áo dài']],
  ['Khác', 'hội an', []],
])('category %s, search "%s"', (filter, search, titles) => {
  expect(visibleKeepsakes(items, filter, search).map(({ title }) => title)).toEqual(titles);
});

test('there is a chip for each category in use, in a fixed order', () => {
  expect(categoriesIn(items)).toEqual(['Khác', 'Công nghệ', 'Trang phục']);
});

test.each([
  [true, true, 1, 'x', 'items'],
  [true, false, 0, 'x', 'loading'],
  [false, true, 0, 'x', 'error'],
  [false, false, 0, 'x', 'no-results'],
  [false, false, 0, ' ', 'empty'],
])('loading %s, failed %s, %i to see, search "%s": %s', (loading, failed, count, search, state) => {
  expect(keepsakeCollectionState(loading, failed, count, search)).toBe(state);
});

test.each([
  [-1, null],
  [0, 1],
  [89, 90],
  [90, null],
])('a warranty that ends in %i days: %s left', (days, left) => {
  const lateInTheEvening = new Date(2026, 2, 2, 23, 30);
  expect(warrantyDaysLeft(addDays('2026-03-02', days), lateInTheEvening)).toBe(left);
});

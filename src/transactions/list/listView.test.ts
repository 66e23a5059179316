import { calendarCells } from './calendarCells';
import {
  isFiltered,
  type ListView,
  moveMonth,
  openedWith,
  pressDay,
  pressMonth,
  switchView,
  typeMonth,
} from './listView';

const now = '2024-03';
const opened = openedWith({}, now);

test('the tab opens on this month, or on what a link asks for', () => {
  expect(opened.month).toBe(now);
  expect(isFiltered(opened)).toBe(false);
  expect(openedWith({ day: '2024-03-05', kind: 'expense', currency: 'VND' }, now)).toMatchObject({
    month: '',
    day: '2024-03-05',
    kind: 'expense',
    currency: 'VND',
  });
  expect(openedWith({ month: '' }, now).month).toBe('');
  expect(openedWith({ month: '2023-01', day: '2023-01-02' }, now).month).toBe('2023-01');
  expect(openedWith({ currency: 'đồng' }, now).currency).toBe('');
});

const all = { ...opened, month: '', day: '2024-01-05' };
const january = { ...opened, month: '2024-01', calendar: true, selectedDay: '2024-01-05' };
test.each<[string, ListView, Partial<ListView>, Partial<ListView>]>([
  [
    'back over new year',
    january,
    moveMonth(january, -1, now),
    { month: '2023-12', calendar: true, selectedDay: null },
  ],
  ['on from all time', all, moveMonth(all, 1, now), { month: '2024-04', day: '' }],
  ['on from half a month', opened, moveMonth(typeMonth('2024-1') as ListView, 1, now), { month: '2024-04' }],
  ['to all time', january, pressMonth(january, now), { month: '', calendar: false, selectedDay: null }],
  ['and back', all, pressMonth(all, now), { month: now, day: '' }],
  ['a calendar of all time', all, switchView(all, true, now), { month: now, day: '', calendar: true }],
  [
    'a day of the month before',
    january,
    pressDay('2023-12-31'),
    { month: '2023-12', calendar: true, selectedDay: '2023-12-31' },
  ],
  ['no day', january, pressDay(null), { month: '2024-01', selectedDay: null }],
  [
    'a list of a month',
    january,
    switchView(january, false, now),
    { month: '2024-01', calendar: false, selectedDay: null },
  ],
])('%s', (_name, view, change, expected) => {
  expect({ ...view, ...change }).toMatchObject(expected);
});

test.each([
  ['2024-03', 35, '2024-02-26', '2024-03-31'],
  ['2021-02', 28, '2021-02-01', '2021-02-28'],
  ['2026-08', 42, '2026-07-27', '2026-09-06'],
  ['2024-00', 0, undefined, undefined],
])('the calendar of %s has %i days', (month, count, first, last) => {
  const cells = calendarCells(month);
  expect([cells.length, cells[0]?.key, cells.at(-1)?.key]).toEqual([count, first, last]);
});

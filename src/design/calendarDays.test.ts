/*
 * Checks the calendar helpers with plain strings in the form "YYYY-MM" and "YYYY-MM-DD". The cases
 * concentrate on leap years, year boundaries and malformed input.
 */
import {
  calendarDate,
  countDaysInMonth,
  countLeadingEmptyCells,
  displayCalendarDate,
  getMonthOfDate,
  shiftCalendarMonth,
} from './calendarDays';

test.each([
  ['2024-02', 29, '2024-02-29'],
  ['2024-03', 5, '2024-03-05'],
])('creates a date from the month %s and the day %i', (month, day, date) =>
  expect(calendarDate(month, day)).toBe(date),
);

// 2023 is not a leap year, so February ends at 28. "2024-1" fails because the month needs two
// digits.
test.each([
  ['2023-02', 29],
  ['2024-13', 1],
  ['2024-00', 1],
  ['2024-1', 1],
  ['2024-01', 0],
  ['2024-01', 1.5],
])('rejects an invalid date: month %s, day %s', (month, day) =>
  expect(() => calendarDate(month, day)).toThrow('Invalid calendar date.'),
);

// Months are counted from year zero: 2024-06 is 24293, minus 18 gives 24275, which is year 2022
// with remainder 11, so December.
test.each([
  ['2024-01', -1, '2023-12'],
  ['2024-12', 1, '2025-01'],
  ['2024-06', -18, '2022-12'],
])('adds months to a month: %s plus %i is %s', (month, by, moved) =>
  expect(shiftCalendarMonth(month, by)).toBe(moved),
);

// Weeks start on Monday. September 2024 begins on a Sunday, which needs 6 empty cells; July begins
// on a Monday and needs none.
test.each([
  ['2024-02', 3, 29],
  ['2024-09', 6, 30],
  ['2024-07', 0, 31],
])('the calendar for %s starts with %i empty cells and has %i days', (month, blanks, days) =>
  expect([countLeadingEmptyCells(month), countDaysInMonth(month)]).toEqual([blanks, days]),
);

test('returns the month of a date', () => {
  // The day is checked for its format alone, so February 31 still yields its month, while month 13
  // does not.
  expect(['2024-02-31', '2024-13-05', '2024-2-1', ''].map(getMonthOfDate)).toEqual([
    '2024-02',
    null,
    null,
    null,
  ]);
});

test('formats a date as day, month and year', () => {
  expect(displayCalendarDate('2024-03-05')).toBe('05/03/2024');
  expect(displayCalendarDate('')).toBe('Chọn ngày');
});

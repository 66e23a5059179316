import { reviewDueDays, weekStartForDay } from './learningDays';

test.each([
  ['2024-02-29', ['2024-03-07', '2024-03-30']],
  ['2026-12-25', ['2027-01-01', '2027-01-24']],
])('calculates when a lesson must be reviewed: %s → %s', (day, dueDays) => {
  expect(reviewDueDays(day)).toEqual(dueDays);
});

test.each([
  ['a Sunday', '2026-11-01', '2026-10-26'],
  ['a Monday', '2026-11-02', '2026-11-02'],
  ['the first Sunday of a year', '2027-01-03', '2026-12-28'],
])('finds the first day of the week: %s', (_, day, monday) => {
  expect(weekStartForDay(day)).toBe(monday);
});

test.each([
  ['2026-2-3', 'Invalid review date'],
  ['2026-02-30', 'Invalid review day'],
  ['2026-13-01', 'Invalid review day'],
])('rejects an invalid date: %s', (day, errorMessage) => {
  expect(() => reviewDueDays(day)).toThrow(errorMessage);
  expect(() => weekStartForDay(day)).toThrow(errorMessage);
});

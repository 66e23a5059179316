import { isDay } from './recordChecks';

test.each([
  ['2024-02-29', true],
  ['2023-02-29', false],
  ['2024-13-01', false],
  ['24-01-01', false],
  ['2024-05-06T00:00', false],
  [20240506, false],
])('checks whether a date exists: %s', (value, isRealDay) => {
  expect(isDay(value)).toBe(isRealDay);
});

import { addDays } from '@/src/ledger/timeZoneDays';
import { evaluateForecast } from './evaluateForecast';

const series = (...balances: number[]) =>
  balances.map((balance, index) => ({ day: addDays('2026-02-26', index), balance, currency: 'VND' }));

test('calculates how accurate a forecast was', () => {
  const predicted = series(5, 0, -1, 3, 9, -1, 4);
  const actual = series(5, -1, 0, 3, 8, -3, -4);
  expect(evaluateForecast(predicted, actual)).toEqual({
    currency: 'VND',
    evaluatedDays: 7,
    mae: 13 / 7,
    missedLowBalanceDays: 2,
    falseLowBalanceDays: 1,
    // The lowest balance was expected at index 2, but it is at index 6.
    minimumDayError: 4,
  });
});

const week = series(1, 2, 3, 4, 5, 6, 7);
const withFirst = (fields: object) =>
  week.map((entry, index) => (index === 0 ? { ...entry, ...fields } : entry));
const misaligned = 'Misaligned or invalid evaluation truth';

test.each([
  ['two weeks', [...week, ...week], [...week, ...week], 'Incomplete evaluation horizon'],
  ['a missing day', week, week.slice(1), 'Incomplete evaluation horizon'],
  ['an invalid date', withFirst({ day: '2026-02-30' }), week, 'Invalid evaluation day'],
  ['an invalid currency', withFirst({ currency: 'vnd' }), week, 'Invalid evaluation currency'],
  ['different currencies', week, withFirst({ currency: 'USD' }), misaligned],
  ['days in the wrong order', week, [...week].reverse(), misaligned],
  ['a fractional balance', week, withFirst({ balance: 0.5 }), misaligned],
])('doesn’t calculate the accuracy of an invalid forecast: %s', (_, predicted, actual, message) => {
  expect(() => evaluateForecast(predicted, actual)).toThrow(message);
});

import { addDays } from '@/src/ledger/timeZoneDays';
import { evaluateForecast } from './evaluateForecast';

const series = (...balances: number[]) =>
  balances.map((balance, index) => ({ day: addDays('2026-02-26', index), balance, currency: 'VND' }));

test('says how far a forecast was off, and which days below 0 it missed', () => {
  const predicted = series(5, 0, -1, 3, 9, -1, 4);
  const actual = series(5, -1, 0, 3, 8, -3, -4);
  expect(evaluateForecast(predicted, actual)).toEqual({
    currency: 'VND',
    evaluatedDays: 7,
    mae: 13 / 7,
    missedLowBalanceDays: 2,
    falseLowBalanceDays: 1,
    // Foreseen for the third day, the first of two as low; it was the last.
    minimumDayError: 4,
  });
});

const week = series(1, 2, 3, 4, 5, 6, 7);
const withFirst = (fields: object) =>
  week.map((entry, index) => (index === 0 ? { ...entry, ...fields } : entry));
const misaligned = 'Misaligned or invalid evaluation truth';

test.each([
  ['two weeks', [...week, ...week], [...week, ...week], 'Incomplete evaluation horizon'],
  ['a day less', week, week.slice(1), 'Incomplete evaluation horizon'],
  ['no day', withFirst({ day: '2026-02-30' }), week, 'Invalid evaluation day'],
  ['no currency', withFirst({ currency: 'vnd' }), week, 'Invalid evaluation currency'],
  ['another currency', week, withFirst({ currency: 'USD' }), misaligned],
  ['another order', week, [...week].reverse(), misaligned],
  ['half a đồng', week, withFirst({ balance: 0.5 }), misaligned],
])('%s can’t be compared', (_, predicted, actual, message) => {
  expect(() => evaluateForecast(predicted, actual)).toThrow(message);
});

import { defaultForecastSettings, forecastAccess, parseForecastSettings } from './forecastSettings';
import { parseScenarioAmount } from './parseScenarioAmount';

const reply = { enabled: true, scenario: true, minHistoryDays: 90, lookbackMonths: 6 };

test.each([
  [reply, true, { ...reply, signedIn: true }],
  [reply, false, { ...reply, signedIn: false, scenario: false }],
  [{ ...reply, signedIn: false, more: 1 }, true, { ...reply, signedIn: false, scenario: false }],
])('reads the forecast settings %j (signed in: %s)', (value, signedIn, expected) => {
  expect(parseForecastSettings(value, signedIn)).toEqual(expected);
});

test.each([
  [undefined],
  [null],
  ['on'],
  [{ ...reply, scenario: undefined }],
  [{ ...reply, enabled: 1 }],
  [{ ...reply, signedIn: null }],
  [{ ...reply, minHistoryDays: 0 }],
  [{ ...reply, minHistoryDays: 91 }],
  [{ ...reply, lookbackMonths: 7 }],
  [{ ...reply, lookbackMonths: 2.5 }],
])('returns the default settings for the invalid reply %j', (value) => {
  expect(parseForecastSettings(value, true)).toBe(defaultForecastSettings);
});

test('hides a disabled forecast for all users', () => {
  expect(forecastAccess({ enabled: false, signedIn: true })).toBe('hidden');
  expect(forecastAccess({ enabled: true, signedIn: false })).toBe('signIn');
  expect(forecastAccess({ enabled: true, signedIn: true })).toBe('full');
});

test.each([
  ['1.500.000', 1_500_000],
  [' 1,500 000 ', 1_500_000],
  ['9.000.000.000.000', 9_000_000_000_000],
  ['9000000000001', null],
  ['0000000000001', 1],
  ['00000000000001', null],
  ['', null],
  ['0', null],
  ['12a', null],
  ['-5', null],
  ['1e6', null],
])('parses the purchase amount "%s" as %s', (text, amount) => {
  expect(parseScenarioAmount(text)).toBe(amount);
});

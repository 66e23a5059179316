/*
 * Pins the exact texts that the formatters return for amounts, dates and times in both languages,
 * and the errors they throw for input they refuse. Most cases are table rows with the input beside
 * the expected result, so a failure points to one row.
 */
import {
  formatAmountInSmallestUnits,
  formatCalendarDate,
  formatInstant,
  formatMoney,
  localCalendarDay,
  normalizeLanguage,
} from './format';

/**
 * `Intl` puts a no-break space (U+00A0) or a narrow one (U+202F) into some texts, depending on its
 * locale data. Both become plain spaces, so that the expected texts can be typed normally.
 */
const plainSpaces = (text: string) => text.replace(/[\u00a0\u202f]/g, ' ');

test.each([
  [undefined, 'vi'],
  [null, 'vi'],
  ['', 'vi'],
  ['vi-VN', 'vi'],
  ['fr', 'vi'],
  ['english', 'vi'],
  ['en', 'en'],
  ['en-US', 'en'],
  ['EN_gb', 'en'],
])('uses the correct language for the language tag %p', (tag, language) => {
  expect(normalizeLanguage(tag)).toBe(language);
});

test.each([
  [85000, 'vi', 'VND', '85.000 ₫'],
  [85000, 'en', 'VND', '₫85,000'],
  [-85000, 'vi', 'VND', '-85.000 ₫'],
  [-85000, 'en', 'VND', '-₫85,000'],
  [-0, 'vi', 'VND', '0 ₫'],
  [12.5, 'vi', 'USD', '12,50 US$'],
  [12.5, 'en', 'USD', '$12.50'],
] as const)('formats the amount %d in the language "%s"', (amount, language, currency, text) => {
  expect(plainSpaces(formatMoney(amount, language, currency))).toBe(text);
});

// VND has no decimals, so 12345 is divided by 1. USD has two, so 12345 is divided by 100 and -5
// becomes -0.05.
test.each([
  [12345, 'vi', 'VND', '12.345 ₫'],
  [12345, 'en', 'USD', '$123.45'],
  [-5, 'en', 'USD', '-$0.05'],
] as const)('formats an amount in cents or another smallest unit: %d', (amount, language, currency, text) => {
  expect(plainSpaces(formatAmountInSmallestUnits(amount, language, currency))).toBe(text);
});

test.each([
  [Number.NaN, 'VND'],
  [Number.POSITIVE_INFINITY, 'VND'],
  [1, 'vnd'],
  [1, 'VN'],
  [1, 'VND\n'],
])('rejects an invalid amount or currency code (amount %p, currency %p)', (amount, currency) => {
  expect(() => formatMoney(amount, 'vi', currency)).toThrow('Invalid money value');
});

test.each([
  ['2024-03-05', 'vi', '05/03/2024'],
  ['2024-03-05', 'en', '03/05/2024'],
  ['2024-02-29', 'vi', '29/02/2024'],
] as const)('formats the date %s in the language "%s"', (day, language, text) => {
  expect(formatCalendarDate(day, language)).toBe(text);
});

// Some rows have the right shape but name a day that doesn't exist: 2023 is not a leap year, and
// April has 30 days.
test.each([
  '',
  '2023-02-29',
  '2024-04-31',
  '2024-13-01',
  '2024-00-10',
  '2024-01-00',
  '2024-1-05',
  '2024-01-05T10:00:00Z',
  '2024-01-05\n',
])('rejects the invalid date %j', (day) => {
  expect(() => formatCalendarDate(day, 'vi')).toThrow('Invalid calendar date');
});

test('returns the current date in the time zone of the device', () => {
  // Month 0 is January. Away from UTC, a date taken from the UTC time would be wrong for one of
  // these two times.
  expect(localCalendarDay(new Date(2025, 0, 9, 0, 1))).toBe('2025-01-09');
  expect(localCalendarDay(new Date(2025, 0, 9, 23, 59))).toBe('2025-01-09');
  expect(() => localCalendarDay(new Date(Number.NaN))).toThrow('Invalid calendar date');
});

test('formats a date and time in the given time zone', () => {
  // 05:00 UTC is 12:00 in Ho Chi Minh City, which is seven hours ahead.
  const noon = '2024-03-05T05:00:00.000Z';
  expect(plainSpaces(formatInstant(noon, 'en', 'Asia/Ho_Chi_Minh'))).toBe('Mar 5, 2024, 12:00 PM');
  expect(formatInstant(noon, 'vi', 'Asia/Ho_Chi_Minh')).toContain('12:00');
  expect(formatInstant(Date.parse(noon), 'vi', 'UTC')).toContain('05:00');
  expect(() => formatInstant('yesterday', 'vi')).toThrow('Invalid instant');
  expect(() => formatInstant(Number.POSITIVE_INFINITY, 'vi')).toThrow('Invalid instant');
});

/*
 * Checks the daily balances, the error for each kind of invalid input and the parsing of typed
 * amounts. The helpers build a valid scope and valid payments, and each test overrides only the
 * fields it is about.
 */
import { type CashflowScope, calculateCashflow, parseScenarioMoney } from './calculateCashflow';

/**
 * The largest accepted amount. The tests below expect one unit more to be rejected.
 */
const maxAmount = 9_000_000_000_000;

/**
 * The id comes from the day and amount, so two payments that share both also share an id unless
 * fields overrides it.
 */
const anOccurrence = (day: string, amount: number, fields = {}) => ({
  id: `${day} ${amount}`,
  day,
  amount,
  currency: 'VND',
  settled: false,
  ...fields,
});

/**
 * The cast lets tests pass values the type forbids, such as 14 days.
 */
const aScope = (fields: object = {}) =>
  ({
    startDay: '2025-01-30',
    days: 7,
    currency: 'VND',
    openingBalance: 1000,
    occurrences: [],
    ...fields,
  }) as CashflowScope;

const balancesOf = (series: { balance: number }[] | null) => series?.map(({ balance }) => balance);

test('subtracts planned payments from the balance on the right days', () => {
  // The first day gives 1000 - 400 = 600. On 1 February, -900 + 200 brings it to -100. The last
  // three don't count: one is settled, one is the day before the period and one the day after.
  const occurrences = [
    anOccurrence('2025-01-30', -400),
    anOccurrence('2025-02-01', -900),
    anOccurrence('2025-02-01', 200),
    anOccurrence('2025-02-02', -5000, { settled: true }),
    anOccurrence('2025-01-29', -7000),
    anOccurrence('2025-02-06', -8000),
  ];
  // The purchase falls on the last day, so only that balance drops, from -100 to -150. The minimum
  // stays -100 because it ignores the purchase.
  const result = calculateCashflow(aScope({ occurrences }), { day: '2025-02-05', amount: 50 });
  expect(result).toMatchObject({ kind: 'explicit-schedule-scenario', currency: 'VND', minimum: -100 });
  expect(result.baseline[0]?.day).toBe('2025-01-30');
  expect(result.baseline.at(-1)).toEqual({ day: '2025-02-05', balance: -100 });
  expect(balancesOf(result.baseline)).toEqual([600, 600, -100, -100, -100, -100, -100]);
  expect(balancesOf(result.scenario)).toEqual([600, 600, -100, -100, -100, -100, -150]);
});

test('the balance stays the same without planned payments', () => {
  const result = calculateCashflow(aScope({ startDay: '2024-02-15', days: 30 }));
  expect(result.scenario).toBeNull();
  expect(result.minimum).toBe(1000);
  expect(result.baseline.map(({ day }) => day)).toContain('2024-02-29');
  expect(new Set(balancesOf(result.baseline))).toEqual(new Set([1000]));
});

const lunch = anOccurrence('2025-01-30', -5);
const outsidePeriod = 'Purchase must be inside scenario horizon';
const tooMuch = 'Invalid or overflowing money amount';

// Some rows pin the order of the checks. With amount 0 the day 'tomorrow' is never parsed, so the
// period error appears; with amount 5 it is parsed and fails. The USD payment in 2030 shows that
// payments outside the period are checked too.
test.each<[object, { day: string; amount: number } | undefined, string]>([
  [{ startDay: '30/01/2025' }, undefined, 'Invalid date-only value'],
  [{ startDay: '2025-02-29' }, undefined, 'Invalid calendar day'],
  [{ days: 14 }, undefined, 'Invalid forecast scope'],
  [{ currency: 'vnd' }, undefined, 'Invalid forecast scope'],
  [{ openingBalance: maxAmount + 1 }, undefined, tooMuch],
  [{ openingBalance: maxAmount, occurrences: [anOccurrence('2025-02-01', 1)] }, undefined, tooMuch],
  [{ occurrences: [lunch, lunch] }, undefined, 'Invalid cashflow occurrence'],
  [{ occurrences: [{ ...lunch, settled: 0 }] }, undefined, 'Invalid cashflow occurrence'],
  [
    { occurrences: [anOccurrence('2030-01-01', 1, { currency: 'USD' })] },
    undefined,
    'Currencies must be scoped separately',
  ],
  [{}, { day: '2025-02-06', amount: 5 }, outsidePeriod],
  [{}, { day: 'tomorrow', amount: 0 }, outsidePeriod],
  [{}, { day: 'tomorrow', amount: 5 }, 'Invalid date-only value'],
])('throws an error for the invalid input %j', (fields, purchase, message) => {
  // An Error object makes Jest compare the whole message, while a string would also match a part
  // of it.
  expect(() => calculateCashflow(aScope(fields), purchase)).toThrow(new Error(message));
});

test.each([
  ['-250000', -250_000],
  ['9000000000000', maxAmount],
  ['-0', 0],
])('parses the amount %j', (text, amount) => {
  // toBe tells 0 from -0, so the '-0' row fails if the sign is kept.
  expect(parseScenarioMoney(text)).toBe(amount);
});

test.each(['', '1.000', '1 000', '+5', '12a', '12345678901234', '5\n'])(
  'rejects the invalid amount %j',
  (text) => {
    // The pattern allows 13 digits, so the 14-digit text fails here, while 9000000000001 passes it
    // and fails the limit instead.
    expect(() => parseScenarioMoney(text)).toThrow('Enter whole minor units without separators');
    expect(() => parseScenarioMoney('9000000000001')).toThrow('Amount exceeds scenario limit');
  },
);

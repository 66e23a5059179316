import { aLedgerWallet, aSchedule, bankId, cashId } from '@/testing/cashflowRecords';
import {
  type CashflowSchedule,
  expandSchedules,
  parseScheduleDocument,
  removeUnavailableWallets,
  sameSchedules,
  scopeSchedules,
} from './schedules';

const daysOf = (fields: Partial<CashflowSchedule>, first: string, last: string) =>
  expandSchedules([aSchedule(fields)], first, last).map(({ day }) => day);

test.each<[string, Partial<CashflowSchedule>, string, string, string[]]>([
  [
    'monthly from the 31st',
    { startDay: '2025-01-31' },
    '2025-02-01',
    '2025-05-31',
    ['2025-02-28', '2025-03-31', '2025-04-30', '2025-05-31'],
  ],
  ['monthly in a leap year', { startDay: '2024-01-31' }, '2024-02-01', '2024-02-29', ['2024-02-29']],
  ['monthly, with no occurrence in the period', { startDay: '2025-01-05' }, '2025-03-06', '2025-04-04', []],
  [
    'weekly, started before the period',
    { frequency: 'weekly', startDay: '2025-01-01' },
    '2025-01-10',
    '2025-01-22',
    ['2025-01-15', '2025-01-22'],
  ],
  [
    'weekly until the end day',
    { frequency: 'weekly', startDay: '2025-01-01', endDay: '2025-01-15' },
    '2025-01-10',
    '2025-01-31',
    ['2025-01-15'],
  ],
  ['once', { frequency: 'once', startDay: '2025-01-10' }, '2025-01-10', '2025-01-31', ['2025-01-10']],
  ['once, before the period', { frequency: 'once', startDay: '2025-01-09' }, '2025-01-10', '2025-01-31', []],
  ['inactive', { active: false, startDay: '2025-01-09' }, '2025-01-01', '2025-01-31', []],
])('calculates the payment days of a schedule (%s)', (_, fields, first, last, days) => {
  expect(daysOf(fields, first, last)).toEqual(days);
});

test('sorts payments by day', () => {
  const schedules = [aSchedule(), aSchedule({ id: 'pay', amount: 100, walletId: undefined })];
  const rest = { day: '2026-03-05', currency: 'VND' };
  expect(expandSchedules(schedules, '2026-03-01', '2026-03-31', ['rent:2026-03-05'])).toEqual([
    { ...rest, id: 'pay:2026-03-05', amount: 100, settled: false },
    { ...rest, id: 'rent:2026-03-05', amount: -4_000_000, settled: true, walletId: cashId },
  ]);
});

test.each<[object, string]>([
  [{ startDay: '2025-2-3', amount: 0 }, 'Invalid schedule day'],
  [{ startDay: '2025-02-29' }, 'Invalid calendar day'],
  [{ endDay: '2026-03-04' }, 'Schedule ends before it starts'],
  [{ walletId: null }, 'Invalid schedule wallet'],
  [{ amount: 0 }, 'Invalid schedule'],
  [{ amount: 9_000_000_000_001 }, 'Invalid schedule'],
  [{ amount: 1.5 }, 'Invalid schedule'],
  [{ frequency: 'toString' }, 'Invalid schedule'],
  [{ currency: 'vnd' }, 'Invalid schedule'],
  [{ id: 'rent:march' }, 'Invalid schedule'],
  [{ active: false, amount: '5' }, 'Invalid schedule'],
])('rejects a schedule with the invalid fields %j', (fields, message) => {
  const schedules = [{ ...aSchedule(), ...fields }];
  const document = { schemaVersion: 1, revision: 0, schedules };
  expect(() => parseScheduleDocument(document)).toThrow(new Error(message));
});

test('ignores unknown fields of stored schedules', () => {
  const none = { schemaVersion: 1, revision: 0, schedules: [] };
  expect(parseScheduleDocument(null)).toEqual(none);
  const known = aSchedule({ startDay: '2024-02-29', amount: -9_000_000_000_000 });
  const more = { ...known, endDay: '', note: 'to Mrs Hoa' };
  expect(parseScheduleDocument({ ...none, schedules: [more], extra: 1 })).toEqual({
    ...none,
    schedules: [known],
  });

  const many = Array.from({ length: 1001 }, (_, n) => aSchedule({ id: `n${n}` }));
  expect(() => parseScheduleDocument({ ...none, schedules: many })).toThrow('Invalid schedule storage');
  expect(() => parseScheduleDocument({ ...none, revision: -1 })).toThrow('Invalid schedule storage');
  expect(() => parseScheduleDocument({ ...none, schedules: [known, known] })).toThrow(
    'Invalid schedule identity',
  );
});

test('calculates payments for up to 367 days', () => {
  expect(daysOf({ frequency: 'once' }, '2025-01-01', '2026-01-02')).toEqual([]);
  const tooLarge = 'Schedule scope is too large';
  expect(() => daysOf({}, '2025-01-01', '2026-01-03')).toThrow(tooLarge);
  expect(() => daysOf({}, '2025-01-02', '2025-01-01')).toThrow(tooLarge);
});

test('finds the schedules of the selected wallets', () => {
  const rent = aSchedule();
  const pay = aSchedule({ id: 'pay', walletId: bankId });
  const elsewhere = { walletId: undefined, id: 'elsewhere' };
  const others = [aSchedule({ ...elsewhere, active: false }), aSchedule({ ...elsewhere, currency: 'USD' })];
  expect(scopeSchedules([rent, pay, ...others], [cashId], 'VND')).toEqual([rent]);
  expect(() => scopeSchedules([rent, aSchedule(elsewhere)], [cashId], 'VND')).toThrow(
    'Assign a wallet to all active schedules first',
  );
  for (const wallets of [[], [cashId, cashId]]) {
    expect(() => scopeSchedules([rent], wallets, 'VND')).toThrow('Invalid schedule wallet scope');
  }
});

test.each([
  ['archived', aLedgerWallet({ archived: true })],
  ['deleted', aLedgerWallet({ deletedAt: '2026-03-01T00:00:00.000Z' })],
  ['unknown', aLedgerWallet({ id: bankId })],
  ['in another currency', aLedgerWallet({ currencyCode: 'USD' })],
])('removes a wallet from a schedule if the wallet is %s', (_, wallet) => {
  const [rent] = removeUnavailableWallets([aSchedule()], [wallet]);
  expect(rent).toEqual(aSchedule({ walletId: undefined }));
  expect(() => scopeSchedules([rent!], [bankId], 'VND')).toThrow('Assign a wallet');
  expect(removeUnavailableWallets([aSchedule()], [aLedgerWallet()])).toEqual([aSchedule()]);
});

test('compares two lists of schedules in any order', () => {
  const [rent, pay] = [aSchedule(), aSchedule({ id: 'pay' })];
  expect(sameSchedules([rent, pay], [pay, rent])).toBe(true);
  expect(sameSchedules([rent], [aSchedule({ endDay: '2026-12-31' })])).toBe(false);
  expect(sameSchedules([rent], [rent, pay])).toBe(false);
});

import { aLedgerWallet, aSchedule, bankId, cashId } from '@/testing/cashflowRecords';
import {
  type CashflowSchedule,
  expandSchedules,
  parseScheduleDocument,
  sameSchedules,
  scopeSchedules,
  withoutLostWallets,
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
  [
    'monthly, earlier in the month than the window',
    { startDay: '2025-01-05' },
    '2025-03-06',
    '2025-04-04',
    [],
  ],
  [
    'weekly, long since begun',
    { frequency: 'weekly', startDay: '2025-01-01' },
    '2025-01-10',
    '2025-01-22',
    ['2025-01-15', '2025-01-22'],
  ],
  [
    'weekly up to its last day',
    { frequency: 'weekly', startDay: '2025-01-01', endDay: '2025-01-15' },
    '2025-01-10',
    '2025-01-31',
    ['2025-01-15'],
  ],
  ['once', { frequency: 'once', startDay: '2025-01-10' }, '2025-01-10', '2025-01-31', ['2025-01-10']],
  ['once, before the window', { frequency: 'once', startDay: '2025-01-09' }, '2025-01-10', '2025-01-31', []],
  ['switched off', { active: false, startDay: '2025-01-09' }, '2025-01-01', '2025-01-31', []],
])('%s', (_, fields, first, last, days) => {
  expect(daysOf(fields, first, last)).toEqual(days);
});

test('occurrences come by day and then by name, and know whether they are paid', () => {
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
])('a schedule with %j is refused: %s', (fields, message) => {
  const schedules = [{ ...aSchedule(), ...fields }];
  const document = { schemaVersion: 1, revision: 0, schedules };
  expect(() => parseScheduleDocument(document)).toThrow(new Error(message));
});

test('a document keeps what it knows and refuses what it does not', () => {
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

test('a window holds a leap year and no day more', () => {
  expect(daysOf({ frequency: 'once' }, '2025-01-01', '2026-01-02')).toEqual([]);
  const tooLarge = 'Schedule scope is too large';
  expect(() => daysOf({}, '2025-01-01', '2026-01-03')).toThrow(tooLarge);
  expect(() => daysOf({}, '2025-01-02', '2025-01-01')).toThrow(tooLarge);
});

test('a selection takes its own schedules once each one has a wallet', () => {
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
  ['known by another id', aLedgerWallet({ id: bankId })],
  ['of another currency', aLedgerWallet({ currencyCode: 'USD' })],
])('the rent does not vanish with a wallet that is %s', (_, wallet) => {
  const [rent] = withoutLostWallets([aSchedule()], [wallet]);
  expect(rent).toEqual(aSchedule({ walletId: undefined }));
  expect(() => scopeSchedules([rent!], [bankId], 'VND')).toThrow('Assign a wallet');
  expect(withoutLostWallets([aSchedule()], [aLedgerWallet()])).toEqual([aSchedule()]);
});

test('the order of two lists says nothing, each field does', () => {
  const [rent, pay] = [aSchedule(), aSchedule({ id: 'pay' })];
  expect(sameSchedules([rent, pay], [pay, rent])).toBe(true);
  expect(sameSchedules([rent], [aSchedule({ endDay: '2026-12-31' })])).toBe(false);
  expect(sameSchedules([rent], [rent, pay])).toBe(false);
});

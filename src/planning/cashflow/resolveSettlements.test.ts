import { aLedgerEntry, aLedgerSnapshot, aSchedule, bankId, cashId } from '@/testing/cashflowRecords';
import type { LedgerEntry } from './ledgerSnapshot';
import { resolveSettlements } from './resolveSettlements';
import { expandSchedules } from './schedules';
import type { SettlementLink } from './settlements';

const link: SettlementLink = {
  occurrenceId: 'rent:2026-03-05',
  day: '2026-03-05',
  amount: -4_000_000,
  currency: 'VND',
  transactionId: 'march-rent',
  transactionUpdatedAt: aLedgerEntry().updatedAt,
};

/** Returns which planned payments are paid if `entry` is the only transaction. */
const resolve = (entry: Partial<LedgerEntry> = {}, links = [link], schedule = {}, wallets = [cashId]) =>
  resolveSettlements(
    aLedgerSnapshot([aLedgerEntry(entry)]),
    wallets,
    'VND',
    expandSchedules([aSchedule(schedule)], '2026-03-04', '2026-03-10'),
    links,
  );

test('marks a planned payment as paid if it has a transaction', () => {
  expect(resolve()).toEqual([link.occurrenceId]);
  expect(resolve({}, [], { walletId: undefined })).toEqual([]);
  const income = { ...link, amount: 4_000_000 };
  for (const kind of ['income', 'refund'] as const) {
    expect(resolve({ kind }, [income], { amount: 4_000_000 })).toEqual([link.occurrenceId]);
  }
});

const both = [cashId, bankId];

test.each<[string, Parameters<typeof resolve>]>([
  ['edited later', [{ updatedAt: '2026-03-03T06:00:00.000Z' }]],
  ['another amount', [{ amount: 3_999_999 }]],
  ['an income', [{ kind: 'income' }]],
  ['a transfer between wallets', [{ kind: 'transfer', destinationAccountId: bankId }, [link], {}, both]],
  ['another wallet', [{ accountId: bankId }, [link], {}, both]],
  ['a wallet that isn’t selected', [{ accountId: bankId }, [link], { walletId: undefined }]],
  ['another day', [{}, [{ ...link, day: '2026-03-06' }]]],
  ['linked twice', [{}, [link, link]]],
  ['a payment outside the period', [{}, [{ ...link, occurrenceId: 'rent:2026-04-05' }]]],
])('doesn’t link a payment to the wrong transaction: %s', (_, args) => {
  expect(() => resolve(...args)).toThrow('Settlement evidence changed or does not match');
});

test('throws an error for more than 1000 payments', () => {
  expect(() => resolve({ accountId: 'lost' })).toThrow('Ledger facts are incomplete');
  expect(() => resolve({ accountId: 'lost' }, Array(1001).fill(link))).toThrow('Too many settlements');
});

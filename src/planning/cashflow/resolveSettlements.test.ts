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

/** The rent is due, and `entry` may have paid it. */
const resolve = (entry: Partial<LedgerEntry> = {}, links = [link], schedule = {}, wallets = [cashId]) =>
  resolveSettlements(
    aLedgerSnapshot([aLedgerEntry(entry)]),
    wallets,
    'VND',
    expandSchedules([aSchedule(schedule)], '2026-03-04', '2026-03-10'),
    links,
  );

test('a payment settles what it pays, whether money went or came', () => {
  expect(resolve()).toEqual([link.occurrenceId]);
  expect(resolve({}, [], { walletId: undefined })).toEqual([]);
  const income = { ...link, amount: 4_000_000 };
  for (const kind of ['income', 'refund'] as const) {
    expect(resolve({ kind }, [income], { amount: 4_000_000 })).toEqual([link.occurrenceId]);
  }
});

const both = [cashId, bankId];

test.each<[string, Parameters<typeof resolve>]>([
  ['edited since', [{ updatedAt: '2026-03-03T06:00:00.000Z' }]],
  ['of another amount', [{ amount: 3_999_999 }]],
  ['that brought money', [{ kind: 'income' }]],
  ['between wallets', [{ kind: 'transfer', destinationAccountId: bankId }, [link], {}, both]],
  ['from another wallet', [{ accountId: bankId }, [link], {}, both]],
  ['from a wallet that is not selected', [{ accountId: bankId }, [link], { walletId: undefined }]],
  ['linked to another day', [{}, [{ ...link, day: '2026-03-06' }]]],
  ['linked twice', [{}, [link, link]]],
  ['for something that is not due', [{}, [{ ...link, occurrenceId: 'rent:2026-04-05' }]]],
])('a payment %s settles nothing, and no other does either', (_, args) => {
  expect(() => resolve(...args)).toThrow('Settlement evidence changed or does not match');
});

test('without complete facts there is no evidence', () => {
  expect(() => resolve({ accountId: 'lost' })).toThrow('Ledger facts are incomplete');
  expect(() => resolve({ accountId: 'lost' }, Array(1001).fill(link))).toThrow('Too many settlements');
});

import type { LedgerEntry, LedgerSnapshot, LedgerWallet } from '@/src/planning/cashflow/ledgerSnapshot';
import type { CashflowSchedule } from '@/src/planning/cashflow/schedules';
import { createSeededRandom, createSeededUuid } from './random';

/** The ids of the cash wallet and the bank wallet in `aLedgerSnapshot()`. */
export const [cashId, bankId] = [
  createSeededUuid(createSeededRandom(1)),
  createSeededUuid(createSeededRandom(2)),
];

/** Returns a payment schedule. By default, it is a monthly rent. */
export const aSchedule = (fields: Partial<CashflowSchedule> = {}): CashflowSchedule => ({
  id: 'rent',
  startDay: '2026-03-05',
  frequency: 'monthly',
  amount: -4_000_000,
  currency: 'VND',
  active: true,
  walletId: cashId,
  ...fields,
});

export const aLedgerWallet = (fields: Partial<LedgerWallet> = {}): LedgerWallet => ({
  id: cashId,
  name: 'Ví tiền mặt',
  currencyCode: 'VND',
  openingBalance: 10_000_000,
  archived: false,
  deletedAt: null,
  updatedAt: '2026-01-01T00:00:00.000Z',
  ...fields,
});

/** Returns a ledger entry. By default, it is an expense that was paid in cash. */
export const aLedgerEntry = (fields: Partial<LedgerEntry> = {}): LedgerEntry => ({
  id: 'march-rent',
  accountId: cashId,
  destinationAccountId: null,
  kind: 'expense',
  amount: 4_000_000,
  occurredAt: '2026-03-03T05:00:00.000Z',
  updatedAt: '2026-03-03T05:00:00.000Z',
  deletedAt: null,
  ...fields,
});

/** Returns a ledger with a cash wallet and a bank wallet. */
export function aLedgerSnapshot(
  entries: LedgerEntry[] = [],
  { asOf = '2026-03-04T10:00:00.000Z', ...fields }: Partial<LedgerSnapshot> = {},
): LedgerSnapshot {
  return {
    asOf,
    wallets: [aLedgerWallet(), aLedgerWallet({ id: bankId, name: 'Ngân hàng', openingBalance: 0 })],
    entries,
    confirmations: entries.map(({ id }) => ({
      transactionId: id,
      source: 'cloud-verified',
      confirmedAt: asOf,
    })),
    ...fields,
  };
}

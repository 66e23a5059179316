import { aLedgerEntry, aLedgerSnapshot, aLedgerWallet, bankId, cashId } from '@/testing/cashflowRecords';
import { buildLedgerFacts, ledgerOpening } from './ledgerFacts';
import { type LedgerEntry, type LedgerSnapshot, parseLedgerSnapshot } from './ledgerSnapshot';

const before = '2026-03-01T00:00:00.000Z';
const after = '2026-03-04T10:00:00.001Z';

const factsOf = (snapshot: LedgerSnapshot, selectedAccountIds = [cashId], pending: string[] = []) =>
  buildLedgerFacts({
    ...snapshot,
    currency: 'VND',
    selectedAccountIds,
    pendingTransactionIds: pending,
  });

test('calculates the balance of the selected wallets', () => {
  const entries = [
    aLedgerEntry({ id: 'lunch', amount: 50 }),
    aLedgerEntry({ id: 'pay', kind: 'income', amount: 700 }),
    aLedgerEntry({ id: 'back', kind: 'refund', amount: 20 }),
    aLedgerEntry({ id: 'to-bank', kind: 'transfer', amount: 300, destinationAccountId: bankId }),
    aLedgerEntry({ id: 'at-bank', accountId: bankId, amount: 9 }),
    aLedgerEntry({ id: 'tomorrow', occurredAt: after }),
    aLedgerEntry({ id: 'gone', deletedAt: before }),
  ];
  const snapshot = aLedgerSnapshot(entries);
  const cash = factsOf(snapshot);
  expect(cash).toMatchObject({ quality: 'ready', balance: 10_000_370, excluded: [], asOf: snapshot.asOf });
  expect(cash.includedTransactionIds).toEqual(['lunch', 'pay', 'back', 'to-bank']);
  expect(cash.provenance[0]).toEqual(snapshot.confirmations[0]);
  expect(factsOf(snapshot, [bankId]).balance).toBe(291);
  const both = factsOf(snapshot, [bankId, cashId]);
  expect(both.balance).toBe(10_000_661);
  expect(both.includedTransactionIds).toContain('to-bank');
});

test.each<[string, Partial<LedgerEntry>, string]>([
  ['edited after the date of the balance', { updatedAt: after }, 'edited-after-origin'],
  ['deleted after the date of the balance', { deletedAt: after }, 'edited-after-origin'],
  ['an unsent change', { id: 'pending' }, 'pending'],
  ['an unknown wallet', { accountId: 'lost' }, 'unknown-wallet'],
  ['a transfer without a destination', { kind: 'transfer', destinationAccountId: null }, 'unknown-wallet'],
])('excludes a transaction from the balance: %s', (_, fields, reason) => {
  const entry = aLedgerEntry(fields);
  const facts = factsOf(aLedgerSnapshot([entry]), [cashId], ['pending']);
  expect(facts).toMatchObject({
    quality: 'incomplete',
    balance: 10_000_000,
    excluded: [{ id: entry.id, reason }],
  });
});

test('doesn’t calculate the opening balance from unconfirmed records', () => {
  const unconfirmed = aLedgerSnapshot([aLedgerEntry()], { confirmations: [] });
  expect(factsOf(unconfirmed).excluded).toEqual([{ id: 'march-rent', reason: 'unconfirmed' }]);
  const edited = aLedgerSnapshot([], { wallets: [aLedgerWallet({ updatedAt: after })] });
  expect(factsOf(edited)).toMatchObject({
    balance: 0,
    excluded: [{ id: `wallet:${cashId}`, reason: 'edited-after-origin' }],
  });
  for (const snapshot of [unconfirmed, edited]) {
    expect(() => ledgerOpening(snapshot, [cashId], 'VND', 0)).toThrow('Ledger facts are incomplete');
  }
  expect(() => ledgerOpening(edited, [cashId], 'VND', 1)).toThrow('Pending changes must sync first');
  expect(ledgerOpening(aLedgerSnapshot([aLedgerEntry()]), [cashId], 'VND', 0).balance).toBe(6_000_000);
});

const withWallet = (fields: object) => aLedgerSnapshot([], { wallets: [aLedgerWallet(fields)] });
const unavailable = 'Selected wallet is unavailable or uses another currency';
const dollars = aLedgerWallet({ id: bankId, currencyCode: 'USD' });

test.each<[string, LedgerSnapshot, string[], string]>([
  ['no wallet', aLedgerSnapshot(), [], 'Invalid ledger scope'],
  ['a duplicate wallet', aLedgerSnapshot(), [cashId, cashId], 'Invalid ledger scope'],
  ['an archived wallet', withWallet({ archived: true }), [cashId], unavailable],
  ['a wallet in another currency', withWallet({ currencyCode: 'USD' }), [cashId], unavailable],
  ['a deleted wallet', withWallet({ deletedAt: before }), [cashId], 'Selected wallet is deleted'],
  [
    'an invalid date',
    aLedgerSnapshot([aLedgerEntry({ occurredAt: '2026-02-30T10:00:00Z' })]),
    [cashId],
    'Invalid fact timestamp',
  ],
  [
    'a transfer to the same wallet',
    aLedgerSnapshot([aLedgerEntry({ kind: 'transfer', destinationAccountId: cashId })]),
    [cashId],
    'Transfer wallets must differ',
  ],
  [
    'a transfer between currencies',
    aLedgerSnapshot([aLedgerEntry({ kind: 'transfer', destinationAccountId: bankId })], {
      wallets: [aLedgerWallet(), dollars],
    }),
    [cashId],
    'Cross-currency transfer requires conversion facts',
  ],
  [
    'a balance above the maximum',
    aLedgerSnapshot([aLedgerEntry({ kind: 'income', amount: 9_000_000_000_000 })]),
    [cashId],
    'Invalid ledger fact amount',
  ],
])('can’t calculate a balance from invalid data: %s', (_, snapshot, wallets, message) => {
  expect(() => factsOf(snapshot, wallets)).toThrow(message);
});

test('ignores unknown fields in the server’s reply', () => {
  const snapshot = aLedgerSnapshot([aLedgerEntry()]);
  const { wallets, ...rest } = snapshot;
  const reply = { ...rest, wallets: wallets.map((wallet) => ({ ...wallet, color: 'red' })), version: 2 };
  expect(parseLedgerSnapshot(reply)).toEqual(snapshot);
});

const { asOf } = aLedgerSnapshot();
const confirmation = { transactionId: 'march-rent', source: 'cloud-verified', confirmedAt: asOf };

test.each<[object, string]>([
  [{ asOf: '2026-03-04' }, 'Invalid ledger timestamp'],
  [{ entries: null }, 'Invalid ledger snapshot size'],
  [{ wallets: [[]] }, 'Invalid ledger record'],
  [{ wallets: [{ ...aLedgerWallet(), archived: 0 }] }, 'Invalid wallet'],
  [{ wallets: [{ ...aLedgerWallet(), name: '' }] }, 'Invalid ledger text'],
  [{ wallets: [{ ...aLedgerWallet(), openingBalance: 0.5 }] }, 'Invalid ledger amount'],
  [{ wallets: [{ ...aLedgerWallet(), deletedAt: undefined }] }, 'Invalid ledger text'],
  [{ entries: [{ ...aLedgerEntry(), kind: 'gift' }] }, 'Invalid ledger movement'],
  [{ entries: [{ ...aLedgerEntry(), amount: 0 }] }, 'Invalid ledger movement'],
  [{ entries: [aLedgerEntry(), aLedgerEntry()] }, 'Duplicate ledger identity'],
  [{ confirmations: [confirmation, confirmation] }, 'Duplicate confirmation'],
  // The same time as `asOf`, but in another time zone.
  [
    { confirmations: [{ ...confirmation, confirmedAt: '2026-03-04T17:00:00.000+07:00' }] },
    'Unverified ledger origin',
  ],
])('rejects a server reply with the invalid fields %j', (fields, message) => {
  expect(() => parseLedgerSnapshot({ ...aLedgerSnapshot(), ...fields })).toThrow(new Error(message));
});

import { aLedgerEntry, aLedgerSnapshot, aLedgerWallet, bankId, cashId } from '@/testing/cashflowRecords';
import { buildWeeklyStory } from './weeklyStory';

const at = (occurredAt: string) => ({ occurredAt, updatedAt: occurredAt });
const storyAt = (asOf: string, entries: Parameters<typeof aLedgerEntry>[0][], wallets = [cashId]) =>
  buildWeeklyStory(
    aLedgerSnapshot(
      entries.map((fields, index) => aLedgerEntry({ id: `entry-${index}`, ...fields })),
      { asOf },
    ),
    wallets,
    'VND',
  );

test.each([
  ['2026-03-08T23:00:00.000Z', '2026-03-02', ['entry-1', 'entry-2']],
  ['2026-03-09T00:30:00.000Z', '2026-03-09', []],
])('the time %s belongs to the week that starts on %s', (asOf, weekStart, transactionIds) => {
  const days = ['2026-03-01T23:59:59.999Z', '2026-03-02T00:00:00.000Z', '2026-03-08T22:00:00.000Z'];
  expect(storyAt(asOf, days.map(at))).toMatchObject({
    weekStart,
    throughDay: asOf.slice(0, 10),
    transactionIds,
    expenses: transactionIds.length * 4_000_000,
  });
});

test('ignores transfers between selected wallets', () => {
  const week = [
    { kind: 'income', amount: 900 },
    { kind: 'expense', amount: 200 },
    { kind: 'refund', amount: 50 },
    { kind: 'transfer', amount: 300, destinationAccountId: bankId },
  ] as const;
  const now = '2026-03-04T10:00:00.000Z';
  const totals = { income: 900, expenses: 200, refunds: 50 };
  expect(storyAt(now, [...week])).toMatchObject({ ...totals, transferNet: -300, net: 450 });
  expect(storyAt(now, [...week], [bankId])).toMatchObject({ income: 0, transferNet: 300, net: 300 });
  expect(storyAt(now, [...week], [cashId, bankId])).toMatchObject({ ...totals, transferNet: 0, net: 750 });
});

test('throws an error if a weekly total is too high', () => {
  const maxAmount = 9_000_000_000_000;
  const incomes = [maxAmount, 1].map((amount) =>
    aLedgerEntry({ id: `income-${amount}`, kind: 'income', amount }),
  );
  const snapshot = aLedgerSnapshot(incomes, { wallets: [aLedgerWallet({ openingBalance: -maxAmount })] });
  expect(() => buildWeeklyStory(snapshot, [cashId], 'VND')).toThrow('Weekly total overflow');
});

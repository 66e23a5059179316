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
])('at %s the week began on %s', (asOf, weekStart, transactionIds) => {
  const days = ['2026-03-01T23:59:59.999Z', '2026-03-02T00:00:00.000Z', '2026-03-08T22:00:00.000Z'];
  expect(storyAt(asOf, days.map(at))).toMatchObject({
    weekStart,
    throughDay: asOf.slice(0, 10),
    transactionIds,
    expenses: transactionIds.length * 4_000_000,
  });
});

test('money that stays within the chosen wallets is neither gained nor lost', () => {
  const week = [
    { kind: 'income', amount: 900 },
    { kind: 'expense', amount: 200 },
    { kind: 'refund', amount: 50 },
    { kind: 'transfer', amount: 300, destinationAccountId: bankId },
  ] as const;
  const now = '2026-03-04T10:00:00.000Z';
  const sums = { income: 900, expenses: 200, refunds: 50 };
  expect(storyAt(now, [...week])).toMatchObject({ ...sums, transferNet: -300, net: 450 });
  expect(storyAt(now, [...week], [bankId])).toMatchObject({ income: 0, transferNet: 300, net: 300 });
  expect(storyAt(now, [...week], [cashId, bankId])).toMatchObject({ ...sums, transferNet: 0, net: 750 });
});

test('a week beyond all measure is not told', () => {
  const most = 9_000_000_000_000;
  const incomes = [most, 1].map((amount) => aLedgerEntry({ id: `income-${amount}`, kind: 'income', amount }));
  const snapshot = aLedgerSnapshot(incomes, { wallets: [aLedgerWallet({ openingBalance: -most })] });
  expect(() => buildWeeklyStory(snapshot, [cashId], 'VND')).toThrow('Weekly total overflow');
});

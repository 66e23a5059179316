import { between, pick, seededRandom } from '@/testing/random';
import { anAccount, aTransaction } from '@/testing/records';
import { summarizeCurrencies } from './currencySummary';
import { formatVnd, MAX_MONEY } from './money';
import { transactionMonthAt } from './months';
import type { Account, Transaction } from './records';

const zone = 'Asia/Ho_Chi_Minh';
const wallet = anAccount({ id: 'cash', openingBalance: 1_000_000 });
const dollars = anAccount({ id: 'usd', currencyCode: 'USD', openingBalance: 500 });
const archived = anAccount({ id: 'old', archived: true });
const march = (fields: Partial<Transaction>) => aTransaction({ accountId: 'cash', ...fields });

const summary = (accounts: Account[], transactions: Transaction[], month = '2026-03') =>
  summarizeCurrencies(accounts, transactions, month, zone);

test('balances count every month, income and expense only the asked one', () => {
  const transactions = [
    march({ kind: 'expense', amount: 200_000 }),
    march({ kind: 'refund', amount: 50_000 }),
    march({ kind: 'income', amount: 30_000 }),
    march({ kind: 'expense', amount: 1_000, occurredAt: '2026-01-10T05:00:00.000Z' }),
    march({ kind: 'expense', amount: 7, deletedAt: '2026-03-03T00:00:00.000Z' }),
  ];
  expect(summary([wallet, dollars, archived], transactions)).toEqual({
    totals: [
      { currency: 'USD', balance: 500, income: 0, expense: 0 },
      { currency: 'VND', balance: 879_000, income: 30_000, expense: 150_000 },
    ],
    walletBalances: { cash: 879_000, usd: 500 },
    unscopedTransactionIds: [],
  });
  expect(summary([], [])).toEqual({ totals: [], walletBalances: {}, unscopedTransactionIds: [] });
});

test('refunds above expenses leave a month at 0, not below', () => {
  const { totals } = summary([wallet], [march({ kind: 'refund', amount: 5 })]);
  expect(totals).toEqual([{ currency: 'VND', balance: 1_000_005, income: 0, expense: 0 }]);
});

test('transfers move balances but are no income, and an archived wallet counts nowhere', () => {
  const bank = anAccount({ id: 'bank' });
  const result = summary(
    [wallet, bank, archived],
    [
      march({ kind: 'transfer', amount: 100, destinationAccountId: 'bank' }),
      march({ kind: 'transfer', amount: 20, accountId: 'old', destinationAccountId: 'bank' }),
      march({ kind: 'transfer', amount: 3, destinationAccountId: 'old' }),
      march({ id: 'stray', kind: 'expense', accountId: 'old' }),
    ],
  );
  expect(result).toEqual({
    totals: [{ currency: 'VND', balance: 1_000_017, income: 0, expense: 0 }],
    walletBalances: { cash: 999_897, bank: 120 },
    unscopedTransactionIds: ['stray'],
  });
});

test('the month is the one on the wall of the zone, to the millisecond', () => {
  const at = (...instants: string[]) =>
    summary(
      [wallet],
      instants.map((occurredAt) => march({ kind: 'income', amount: 1, occurredAt })),
    ).totals[0]?.income;
  expect(at('2026-02-28T16:59:59.999Z', '2026-03-31T17:00:00.000Z')).toBe(0);
  expect(at('2026-02-28T17:00:00.000Z', '2026-03-15T00:00:00.000Z', '2026-03-31T16:59:59.999Z')).toBe(3);
  expect(transactionMonthAt('2026-03-31T20:00:00.000Z', zone)).toBe('2026-04');
  expect(transactionMonthAt('2026-03-31T20:00:00.000Z', 'UTC')).toBe('2026-03');
  expect(() => transactionMonthAt('yesterday', zone)).toThrow('Invalid transaction instant');
});

test.each<[string, Account[], Transaction[]]>([
  ['Invalid wallet scope', [wallet, wallet], []],
  ['Invalid wallet scope', [anAccount({ currencyCode: 'vnd' })], []],
  ['Invalid currency total', [anAccount({ openingBalance: MAX_MONEY + 1 })], []],
  ['Invalid currency total', [wallet], [march({ kind: 'income', amount: MAX_MONEY })]],
  ['Invalid currency total', [wallet], [march({ amount: 1.5 })]],
  ['Invalid financial entry', [wallet], [march({ amount: 0 })]],
  ['Invalid financial entry', [wallet], [march({ id: 'twice' }), march({ id: 'twice' })]],
  ['Invalid financial entry', [wallet], [march({ occurredAt: 'soon' })]],
  ['Invalid financial entry', [wallet], [march({ kind: 'gift' as 'income' })]],
  [
    'Cross-currency transfer needs explicit conversion data',
    [wallet, dollars],
    [march({ kind: 'transfer', destinationAccountId: 'usd' })],
  ],
])('refuses figures that would be wrong: %s', (message, accounts, transactions) => {
  expect(() => summary(accounts, transactions)).toThrow(message);
});

test('after any change, the months come to what all entries in their order come to', () => {
  const random = seededRandom(3);
  const wallets = [wallet, dollars, anAccount({ id: 'bank' }), archived];
  // So much money that no sum of months would do.
  const treasure = anAccount({ id: 'treasure', currencyCode: 'XAU', openingBalance: MAX_MONEY });
  const anEntry = () =>
    aTransaction({
      kind: pick(random, ['income', 'expense', 'refund', 'transfer']),
      accountId: pick(random, ['cash', 'bank', 'old', 'gone']),
      destinationAccountId: pick(random, ['bank', 'old', random() < 0.01 ? 'usd' : 'cash']),
      amount: random() < 0.01 ? 0 : between(random, 1, 900_000),
      occurredAt: new Date(Date.UTC(2026, between(random, 0, 3), between(random, 1, 31), 17)).toISOString(),
      deletedAt: random() < 0.1 ? '2026-04-01T00:00:00.000Z' : null,
    });
  const told = (accounts: Account[], list: Transaction[]) => {
    try {
      const { totals, walletBalances, unscopedTransactionIds } = summary(accounts, list);
      const { treasure: _, ...balances } = walletBalances;
      return [totals.filter(({ currency }) => currency !== 'XAU'), balances, unscopedTransactionIds];
    } catch (error) {
      return String(error);
    }
  };
  let list: Transaction[] = [];
  const outcomes = new Set<string>();
  for (let step = 0; step < 1_000; step += 1) {
    const copy = random() < 0.01 ? list.slice(0, 1) : [anEntry()];
    list = list.toSpliced(
      between(random, 0, list.length),
      between(random, 0, list.length > 60 ? 4 : 1),
      ...copy,
    );
    const quick = told(wallets, list);
    expect(quick).toEqual(told([...wallets, treasure], list));
    outcomes.add(typeof quick);
  }
  expect(outcomes).toEqual(new Set(['object', 'string']));
});

test('an unknown month or zone fails', () => {
  expect(() => summary([], [], '2026-13')).toThrow('Invalid summary month');
  expect(() => summarizeCurrencies([], [], '2026-03', 'Mars/Olympus')).toThrow(RangeError);
});

test('dong without decimals', () => {
  expect([0, 1_234_567, -5_000].map(formatVnd)).toEqual(['0\u00a0₫', '1.234.567\u00a0₫', '-5.000\u00a0₫']);
});

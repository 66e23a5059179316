import { createSeededRandom, pickRandomInteger, pickRandomItem } from '@/testing/random';
import { anAccount, aTransaction } from '@/testing/records';
import { summarizeCurrencies } from './currencySummary';
import { formatVnd, MAX_MONEY } from './money';
import { transactionMonthAt } from './months';
import type { Account, Transaction } from './records';

const timeZone = 'Asia/Ho_Chi_Minh';
const wallet = anAccount({ id: 'cash', openingBalance: 1_000_000 });
const dollars = anAccount({ id: 'usd', currencyCode: 'USD', openingBalance: 500 });
const archived = anAccount({ id: 'old', archived: true });
const aMarchTransaction = (fields: Partial<Transaction>) => aTransaction({ accountId: 'cash', ...fields });

const summary = (accounts: Account[], transactions: Transaction[], month = '2026-03') =>
  summarizeCurrencies(accounts, transactions, month, timeZone);

test('calculates the income and expenses of one month', () => {
  const transactions = [
    aMarchTransaction({ kind: 'expense', amount: 200_000 }),
    aMarchTransaction({ kind: 'refund', amount: 50_000 }),
    aMarchTransaction({ kind: 'income', amount: 30_000 }),
    aMarchTransaction({ kind: 'expense', amount: 1_000, occurredAt: '2026-01-10T05:00:00.000Z' }),
    aMarchTransaction({ kind: 'expense', amount: 7, deletedAt: '2026-03-03T00:00:00.000Z' }),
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

test('never shows negative expenses for a month', () => {
  const { totals } = summary([wallet], [aMarchTransaction({ kind: 'refund', amount: 5 })]);
  expect(totals).toEqual([{ currency: 'VND', balance: 1_000_005, income: 0, expense: 0 }]);
});

test("transfers between wallets don't count as income or expenses", () => {
  const bank = anAccount({ id: 'bank' });
  const result = summary(
    [wallet, bank, archived],
    [
      aMarchTransaction({ kind: 'transfer', amount: 100, destinationAccountId: 'bank' }),
      aMarchTransaction({ kind: 'transfer', amount: 20, accountId: 'old', destinationAccountId: 'bank' }),
      aMarchTransaction({ kind: 'transfer', amount: 3, destinationAccountId: 'old' }),
      aMarchTransaction({ id: 'stray', kind: 'expense', accountId: 'old' }),
    ],
  );
  expect(result).toEqual({
    totals: [{ currency: 'VND', balance: 1_000_017, income: 0, expense: 0 }],
    walletBalances: { cash: 999_897, bank: 120 },
    unscopedTransactionIds: ['stray'],
  });
});

test('the month of a transaction depends on the time zone', () => {
  const at = (...instants: string[]) =>
    summary(
      [wallet],
      instants.map((occurredAt) => aMarchTransaction({ kind: 'income', amount: 1, occurredAt })),
    ).totals[0]?.income;
  expect(at('2026-02-28T16:59:59.999Z', '2026-03-31T17:00:00.000Z')).toBe(0);
  expect(at('2026-02-28T17:00:00.000Z', '2026-03-15T00:00:00.000Z', '2026-03-31T16:59:59.999Z')).toBe(3);
  expect(transactionMonthAt('2026-03-31T20:00:00.000Z', timeZone)).toBe('2026-04');
  expect(transactionMonthAt('2026-03-31T20:00:00.000Z', 'UTC')).toBe('2026-03');
  expect(() => transactionMonthAt('yesterday', timeZone)).toThrow('Invalid transaction instant');
});

test.each<[string, Account[], Transaction[]]>([
  ['Invalid wallet scope', [wallet, wallet], []],
  ['Invalid wallet scope', [anAccount({ currencyCode: 'vnd' })], []],
  ['Invalid currency total', [anAccount({ openingBalance: MAX_MONEY + 1 })], []],
  ['Invalid currency total', [wallet], [aMarchTransaction({ kind: 'income', amount: MAX_MONEY })]],
  ['Invalid currency total', [wallet], [aMarchTransaction({ amount: 1.5 })]],
  ['Invalid financial entry', [wallet], [aMarchTransaction({ amount: 0 })]],
  [
    'Invalid financial entry',
    [wallet],
    [aMarchTransaction({ id: 'twice' }), aMarchTransaction({ id: 'twice' })],
  ],
  ['Invalid financial entry', [wallet], [aMarchTransaction({ occurredAt: 'soon' })]],
  ['Invalid financial entry', [wallet], [aMarchTransaction({ kind: 'gift' as 'income' })]],
  [
    'Cross-currency transfer needs explicit conversion data',
    [wallet, dollars],
    [aMarchTransaction({ kind: 'transfer', destinationAccountId: 'usd' })],
  ],
])('rejects invalid wallets or transactions: %s', (message, accounts, transactions) => {
  expect(() => summary(accounts, transactions)).toThrow(message);
});

test('the wallet balances match the sum of all transactions', () => {
  const random = createSeededRandom(3);
  const wallets = [wallet, dollars, anAccount({ id: 'bank' }), archived];
  // With this balance, the summary can't use month sums: it must add up all transactions in order.
  const hugeWallet = anAccount({ id: 'treasure', currencyCode: 'XAU', openingBalance: MAX_MONEY });
  const aRandomTransaction = () =>
    aTransaction({
      kind: pickRandomItem(random, ['income', 'expense', 'refund', 'transfer']),
      accountId: pickRandomItem(random, ['cash', 'bank', 'old', 'gone']),
      destinationAccountId: pickRandomItem(random, ['bank', 'old', random() < 0.01 ? 'usd' : 'cash']),
      amount: random() < 0.01 ? 0 : pickRandomInteger(random, 1, 900_000),
      occurredAt: new Date(
        Date.UTC(2026, pickRandomInteger(random, 0, 3), pickRandomInteger(random, 1, 31), 17),
      ).toISOString(),
      deletedAt: random() < 0.1 ? '2026-04-01T00:00:00.000Z' : null,
    });
  const summaryOrError = (accounts: Account[], list: Transaction[]) => {
    try {
      const { totals, walletBalances, unscopedTransactionIds } = summary(accounts, list);
      const { treasure: _, ...balances } = walletBalances;
      return [totals.filter(({ currency }) => currency !== 'XAU'), balances, unscopedTransactionIds];
    } catch (error) {
      return String(error);
    }
  };
  let list: Transaction[] = [];
  const resultTypes = new Set<string>();
  for (let step = 0; step < 1_000; step += 1) {
    const inserted = random() < 0.01 ? list.slice(0, 1) : [aRandomTransaction()];
    list = list.toSpliced(
      pickRandomInteger(random, 0, list.length),
      pickRandomInteger(random, 0, list.length > 60 ? 4 : 1),
      ...inserted,
    );
    const result = summaryOrError(wallets, list);
    expect(result).toEqual(summaryOrError([...wallets, hugeWallet], list));
    resultTypes.add(typeof result);
  }
  expect(resultTypes).toEqual(new Set(['object', 'string']));
});

test('rejects an invalid month or time zone', () => {
  expect(() => summary([], [], '2026-13')).toThrow('Invalid summary month');
  expect(() => summarizeCurrencies([], [], '2026-03', 'Mars/Olympus')).toThrow(RangeError);
});

test('formats Vietnamese dong without decimals', () => {
  expect([0, 1_234_567, -5_000].map(formatVnd)).toEqual(['0\u00a0₫', '1.234.567\u00a0₫', '-5.000\u00a0₫']);
});

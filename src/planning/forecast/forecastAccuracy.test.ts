import type { Account, Transaction } from '@/src/ledger/records';
import { addDays } from '@/src/ledger/timeZoneDays';
import { anAccount, aTransaction } from '@/testing/records';
import { forecastMonthEnd, spendingPace } from './monthForecast';

const end = '2026-05-31';
const transactionOn = (day: string, amount: number, wallet: Account, fields: Partial<Transaction> = {}) =>
  aTransaction({ amount, accountId: wallet.id, occurredAt: `${day}T05:00:00.000Z`, ...fields });

/** Creates the same transactions for every month: meals for 200,000 a day, a salary on the 5th, rent on the 20th. */
function regularTransactions(wallet: Account, from: string, through = end): Transaction[] {
  const transactions: Transaction[] = [];
  for (let day = from; day <= through; day = addDays(day, 1)) {
    transactions.push(transactionOn(day, 200_000, wallet));
    if (day.endsWith('-05')) transactions.push(transactionOn(day, 12_000_000, wallet, { kind: 'income' }));
    if (day.endsWith('-20')) transactions.push(transactionOn(day, 3_000_000, wallet));
  }
  return transactions;
}
const aCorrection = (day: string, amount: number, wallet: Account, fields: Partial<Transaction>) =>
  transactionOn(day, amount, wallet, { title: 'Điều chỉnh đối soát', ...fields });

const bank = anAccount({ openingBalance: 20_000_000 });
const empty = anAccount();
const old = anAccount({ openingBalance: 20_000_000, archived: true });
const returnedPurchase = (purchaseDay: string, refundDay: string) => {
  const purchase = transactionOn(purchaseDay, 10_000_000, bank);
  return [
    purchase,
    transactionOn(refundDay, 10_000_000, bank, { kind: 'refund', refundOfTransactionId: purchase.id }),
  ];
};
const kettle = transactionOn('2026-01-10', 390_000, bank);

/** The last value is the first day in May that needs a forecast. */
const users: [string, Account[], Transaction[], number | null][] = [
  ['with complete records since January', [bank], regularTransactions(bank, '2026-01-01'), 1],
  [
    'who started in May, with one older receipt',
    [bank],
    [kettle, ...regularTransactions(bank, '2026-05-01')],
    null,
  ],
  [
    'who started in April, with one older receipt',
    [bank],
    [kettle, ...regularTransactions(bank, '2026-04-12')],
    14,
  ],
  [
    'without records in April, who corrected the balance afterwards',
    [bank],
    [
      ...regularTransactions(bank, '2026-02-01', '2026-03-31'),
      aCorrection('2026-05-01', 4_000_000, bank, {}),
      ...regularTransactions(bank, '2026-05-01'),
    ],
    2,
  ],
  [
    'who corrected the balance in the first month, with a category',
    [empty],
    [
      ...regularTransactions(empty, '2026-04-01'),
      aCorrection('2026-04-27', 14_200_000, empty, { kind: 'income', categoryId: 'guest-cat-other' }),
    ],
    15,
  ],
  [
    'who changed the bank in April, and archived the old wallet',
    [old, empty],
    [
      ...regularTransactions(old, '2026-03-01', '2026-04-24'),
      transactionOn('2026-04-24', 27_000_000, old, { kind: 'transfer', destinationAccountId: empty.id }),
      ...regularTransactions(empty, '2026-04-25'),
    ],
    1,
  ],
  [
    'who started in April, and returned a purchase in the same month',
    [bank],
    [...regularTransactions(bank, '2026-04-01'), ...returnedPurchase('2026-04-02', '2026-04-29')],
    15,
  ],
  [
    'who returned a purchase in the next month',
    [bank],
    [...regularTransactions(bank, '2026-01-01'), ...returnedPurchase('2026-04-29', '2026-05-01')],
    1,
  ],
];

const forecastOn = (accounts: Account[], transactions: Transaction[], day: number) => {
  const now = new Date(Date.UTC(2026, 4, day, 14));
  return forecastMonthEnd({
    accounts,
    transactions: transactions.filter(({ occurredAt }) => occurredAt <= now.toISOString()),
    currency: 'VND',
    timeZone: 'Asia/Ho_Chi_Minh',
    now,
    lookbackMonths: 3,
    minHistoryDays: 14,
  });
};

test.each(users)(
  'forecasts the right balance for a user %s',
  (_user, accounts, transactions, firstForecastDay) => {
    const lastForecast = forecastOn(accounts, transactions, 31);
    const actualBalance = lastForecast.status === 'ready' ? lastForecast.balanceNow : null;
    for (let day = 1; day <= 30; day += 1) {
      const forecast = forecastOn(accounts, transactions, day);
      if (forecast.status !== 'ready') {
        expect(day).toBeLessThan(firstForecastDay ?? 31);
        continue;
      }
      // The forecast may differ by 600,000, because months have different lengths.
      const isRight = Math.abs(forecast.expected - actualBalance!) <= 600_000;
      const isUsual = Math.abs(spendingPace(forecast) ?? 0) <= 10;
      expect({ day, isRight, isUsual }).toEqual({ day, isRight: true, isUsual: true });
    }
  },
);

test('doesn’t compare months if transactions are missing', () => {
  const transactions = [
    ...regularTransactions(bank, '2026-01-01', '2026-04-30'),
    ...regularTransactions(bank, '2026-05-24'),
  ];
  expect(forecastOn([bank], transactions, 25)).toMatchObject({
    spentSoFar: 400_000,
    typicalSpentSoFar: null,
  });
});

import type { Account, Transaction } from '@/src/ledger/records';
import { addDays } from '@/src/ledger/timeZoneDays';
import { anAccount, aTransaction } from '@/testing/records';
import { forecastMonthEnd, spendingPace } from './monthForecast';

const end = '2026-05-31';
const entry = (day: string, amount: number, wallet: Account, fields: Partial<Transaction> = {}) =>
  aTransaction({ amount, accountId: wallet.id, occurredAt: `${day}T05:00:00.000Z`, ...fields });

/** Meals for 200,000 a day, salary on the 5th, rent on the 20th: no month differs from another. */
function life(wallet: Account, from: string, through = end): Transaction[] {
  const entries: Transaction[] = [];
  for (let day = from; day <= through; day = addDays(day, 1)) {
    entries.push(entry(day, 200_000, wallet));
    if (day.endsWith('-05')) entries.push(entry(day, 12_000_000, wallet, { kind: 'income' }));
    if (day.endsWith('-20')) entries.push(entry(day, 3_000_000, wallet));
  }
  return entries;
}
const putRight = (day: string, amount: number, wallet: Account, fields: Partial<Transaction>) =>
  entry(day, amount, wallet, { title: 'Điều chỉnh đối soát', ...fields });

const bank = anAccount({ openingBalance: 20_000_000 });
const empty = anAccount();
const old = anAccount({ openingBalance: 20_000_000, archived: true });
/** Bought on the first day, sent back on the second. */
const sentBack = (bought: string, returned: string) => {
  const purchase = entry(bought, 10_000_000, bank);
  return [
    purchase,
    entry(returned, 10_000_000, bank, { kind: 'refund', refundOfTransactionId: purchase.id }),
  ];
};
const kettle = entry('2026-01-10', 390_000, bank);

/** With the day of May from which something has to be told; null where the whole month is too early. */
const lives: [string, Account[], Transaction[], number | null][] = [
  ['who has written down everything since January', [bank], life(bank, '2026-01-01'), 1],
  ['who began in May, and keeps an old receipt', [bank], [kettle, ...life(bank, '2026-05-01')], null],
  ['who began in April, and keeps an old receipt', [bank], [kettle, ...life(bank, '2026-04-12')], 14],
  [
    'who wrote nothing down in April, and put the wallet right afterwards',
    [bank],
    [
      ...life(bank, '2026-02-01', '2026-03-31'),
      putRight('2026-05-01', 4_000_000, bank, {}),
      ...life(bank, '2026-05-01'),
    ],
    2,
  ],
  [
    'who put the first wallet right in the first month, and gave that a category',
    [empty],
    [
      ...life(empty, '2026-04-01'),
      putRight('2026-04-27', 14_200_000, empty, { kind: 'income', categoryId: 'guest-cat-other' }),
    ],
    15,
  ],
  [
    'who moved to another bank in April, and archived the old wallet',
    [old, empty],
    [
      ...life(old, '2026-03-01', '2026-04-24'),
      entry('2026-04-24', 27_000_000, old, { kind: 'transfer', destinationAccountId: empty.id }),
      ...life(empty, '2026-04-25'),
    ],
    1,
  ],
  [
    'who began in April, and sent back a television that month',
    [bank],
    [...life(bank, '2026-04-01'), ...sentBack('2026-04-02', '2026-04-29')],
    15,
  ],
  [
    'who sent one back in May',
    [bank],
    [...life(bank, '2026-01-01'), ...sentBack('2026-04-29', '2026-05-01')],
    1,
  ],
];

const told = (accounts: Account[], transactions: Transaction[], day: number) => {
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

test.each(lives)('%s hears of the month that comes', (_who, accounts, transactions, from) => {
  const held = told(accounts, transactions, 31);
  const truth = held.status === 'ready' ? held.balanceNow : null;
  for (let day = 1; day <= 30; day += 1) {
    const forecast = told(accounts, transactions, day);
    if (forecast.status !== 'ready') {
      expect(day).toBeLessThan(from ?? 31);
      continue;
    }
    // February is three days shorter than May.
    const isRight = Math.abs(forecast.expected - truth!) <= 600_000;
    const isUsual = Math.abs(spendingPace(forecast) ?? 0) <= 10;
    expect({ day, isRight, isUsual }).toEqual({ day, isRight: true, isUsual: true });
  }
});

test('nobody is praised for spending less, who only wrote nothing down', () => {
  const transactions = [...life(bank, '2026-01-01', '2026-04-30'), ...life(bank, '2026-05-24')];
  expect(told([bank], transactions, 25)).toMatchObject({ spentSoFar: 400_000, typicalSpentSoFar: null });
});

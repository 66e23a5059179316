import { aTransaction } from '@/testing/records';
import { countMonthTransactions, formatDayTitle, getWalletHistory } from './walletHistory';

const transactionAt = (occurredAt: string, fields: Parameters<typeof aTransaction>[0] = {}) =>
  aTransaction({ accountId: 'cash', occurredAt, ...fields });

test('adds up the daily income and expenses of a wallet', () => {
  const transactions = [
    transactionAt('2026-03-01T16:59:00.000Z', { title: 'Phở', amount: 50 }),
    // At this time, it is already the next day in Vietnam.
    transactionAt('2026-03-01T23:00:00.000Z', { title: 'Trả lại', kind: 'refund', amount: 20 }),
    transactionAt('2026-03-02T03:00:00.000Z', { title: 'Áo', amount: 300 }),
    transactionAt('2026-03-02T02:00:00.000Z', { title: 'Lương', kind: 'income', amount: 100 }),
    transactionAt('2026-03-02T04:00:00.000Z', {
      title: 'Gửi',
      kind: 'transfer',
      destinationAccountId: 'bank',
    }),
    transactionAt('2026-03-02T05:00:00.000Z', {
      accountId: 'bank',
      kind: 'transfer',
      destinationAccountId: 'cash',
    }),
    transactionAt('2026-03-02T06:00:00.000Z', { deletedAt: '2026-03-03T00:00:00.000Z' }),
  ];
  const { transactionCount, days } = getWalletHistory(transactions, 'cash', 'Asia/Ho_Chi_Minh');
  expect(transactionCount).toBe(5);
  expect(
    days.map(({ day, netAmount, transactions }) => [day, netAmount, transactions.map(({ title }) => title)]),
  ).toEqual([
    ['2026-03-02', -200, ['Gửi', 'Áo', 'Lương', 'Trả lại']],
    ['2026-03-01', -50, ['Phở']],
  ]);
});

test('shows only the newest 30 transactions of a wallet', () => {
  const transactions = Array.from({ length: 59 }, (_, index) =>
    transactionAt(new Date(Date.UTC(2026, 0, 1, 6 * index)).toISOString(), { amount: 10 }),
  );
  const { transactionCount, days } = getWalletHistory(transactions, 'cash', 'UTC');
  expect([transactionCount, days.flatMap((day) => day.transactions).length]).toEqual([59, 30]);
  expect(days.at(-1)).toMatchObject({ day: '2026-01-08', netAmount: -40, transactions: [{}, {}, {}] });
});

test('counts the monthly transactions of each wallet', () => {
  const transactions = [
    transactionAt('2026-03-01T00:00:00.000Z', { kind: 'transfer', destinationAccountId: 'bank' }),
    transactionAt('2026-03-31T23:59:59.000Z'),
    transactionAt('2026-04-01T00:00:00.000Z'),
  ];
  expect([...countMonthTransactions(transactions, '2026-03')]).toEqual([['cash', 2]]);
});

test('shows dates in Vietnamese', () => {
  expect(formatDayTitle('2026-03-02')).toBe('Thứ Hai 2/3');
  expect(formatDayTitle('')).toBe('—');
});

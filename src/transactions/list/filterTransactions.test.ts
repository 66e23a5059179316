import { aTransaction } from '@/testing/records';
import { filterTransactions, type TransactionFilter } from './filterTransactions';

const transactions = [
  aTransaction({
    id: 'lunch',
    title: 'PHỞ Đặc Biệt',
    note: 'với Lan',
    accountId: 'cash',
    categoryId: 'food',
  }),
  aTransaction({ id: 'late', accountId: 'cash', title: 'Taxi', occurredAt: '2024-03-31T18:30:00.000Z' }),
  aTransaction({
    id: 'move',
    kind: 'transfer',
    accountId: 'cash',
    destinationAccountId: 'bank',
    title: 'Rút tiền',
  }),
  aTransaction({ id: 'book', accountId: 'dollars', title: 'Sa\u0301ch', categoryId: 'gone' }),
  aTransaction({ id: 'lost', accountId: 'nobody', title: 'Không ví', occurredAt: 'hôm qua' }),
];
const categories = new Map([['food', 'Ăn uống']]);
const wallets = new Map([
  ['cash', 'VND'],
  ['bank', 'VND'],
  ['dollars', 'USD'],
]);
const timeZone = 'Asia/Ho_Chi_Minh';

test.each<[TransactionFilter, string]>([
  [{}, 'lunch late move book lost'],
  [{ query: '  ', kind: '', accountId: '', month: '' }, 'lunch late move book lost'],
  [{ query: ' phở đặc' }, 'lunch'],
  [{ query: 'pho' }, ''],
  [{ query: 'LAN ĂN U' }, 'lunch'],
  [{ query: 'sách' }, 'book'],
  [{ kind: 'transfer' }, 'move'],
  [{ accountId: 'bank' }, 'move'],
  [{ accountId: 'cash' }, 'lunch late move'],
  [{ currency: 'VND' }, 'lunch late move'],
  [{ day: '2024-04-01', timeZone }, 'late'],
  [{ day: '2024-03-31' }, 'late'],
  [{ month: '2024-04', timeZone }, 'late'],
  [{ month: '2024-03' }, 'late'],
  [{ month: '2024', timeZone }, ''],
  [{ day: '2024-02-30' }, ''],
  [{ day: '2024-2-3' }, ''],
])('filters transactions by %j', (filter, found) => {
  const ids = filterTransactions(transactions, filter, categories, wallets).map(({ id }) => id);
  expect(ids.join(' ')).toBe(found);
});

import { anAccount, aTransaction } from '@/testing/records';
import { summarizeHome } from './homeSummary';

test.each([
  ['its wallet was archived', [anAccount({ id: 'cash' }), anAccount({ id: 'old', archived: true })], false],
  ['nobody knows its wallet', [anAccount({ id: 'cash' })], true],
])('an entry counts nowhere when %s', (_, accounts, incomplete) => {
  const transactions = [aTransaction({ accountId: 'old' })];
  const told = summarizeHome({ profile: null, accounts, transactions }, '2026-09', 'Asia/Ho_Chi_Minh');
  expect(told).toMatchObject({ wallets: 1, incomplete });
});

import { anAccount, aTransaction } from '@/testing/records';
import { summarizeHome } from './homeSummary';

test.each([
  ['was archived', [anAccount({ id: 'old', archived: true })]],
  ['is no longer listed', []],
])('an entry whose wallet %s counts nowhere', (_, others) => {
  const accounts = [anAccount({ id: 'cash', openingBalance: 7 }), ...others];
  const transactions = [aTransaction({ accountId: 'old' })];
  const told = summarizeHome({ profile: null, accounts, transactions }, '2026-09', 'Asia/Ho_Chi_Minh');
  expect(told).toMatchObject({ wallets: 1, balances: [{ currency: 'VND', balance: 7 }] });
});

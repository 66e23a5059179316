import { anAccount, aTransaction } from '@/testing/records';
import { summarizeHome } from './homeSummary';

test.each([
  ['was archived', [anAccount({ id: 'old', archived: true })]],
  ['is missing', []],
])('the balance ignores transactions whose wallet %s', (_, otherWallets) => {
  const accounts = [anAccount({ id: 'cash', openingBalance: 7 }), ...otherWallets];
  const transactions = [aTransaction({ accountId: 'old' })];
  const summary = summarizeHome({ profile: null, accounts, transactions }, '2026-09', 'Asia/Ho_Chi_Minh');
  expect(summary).toMatchObject({ wallets: 1, balances: [{ currency: 'VND', balance: 7 }] });
});

import { activeWallets } from '@/src/ledger/activeWallets';
import { aBudget, aCategory, anAccount, aSplit, aTransaction } from '@/testing/records';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { convertLegacyBackupToGuest } from './convertLegacyBackup';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterAll(() => server.stop());

test('restores archived wallets and categories', async () => {
  const { TandryApiClient } = await import('@/src/session/apiClient');
  const api = new TandryApiClient(server.address);
  const account = server.addAccount();
  const { access_token: token } = server.signIn(account);
  server.fill(account, {
    accounts: ['cash', 'old', 'abroad'].map((id) => anAccount({ id, name: id, openingBalance: 7 })),
    categories: [aCategory({ id: 'cat', name: 'Mèo' })],
    transactions: [
      aTransaction({ id: 'food', accountId: 'old', amount: 10_000 }),
      aTransaction({ id: 'moved', kind: 'transfer', accountId: 'cash', destinationAccountId: 'abroad' }),
    ],
    splits: { food: [aSplit({ transactionId: 'food', categoryId: 'cat' })] },
    budgets: [aBudget({ categoryId: 'cat', name: 'Mèo' })],
  });
  const getVersion = (table: 'wallets' | 'categories', id: string) =>
    server.stored(table, account).find((row) => row.id === id)!.version;
  await api.archiveAccount(token, 'old', getVersion('wallets', 'old'));
  await api.archiveCategory(token, 'cat', getVersion('categories', 'cat'));
  const expectedVersion = getVersion('wallets', 'abroad');
  await api.updateAccount(token, 'abroad', { expectedVersion, currencyCode: 'USD' });

  const exported = await api.exportFinance(token);
  const { data } = exported;
  const unarchivedWallets = data.wallets.filter(({ archived }) => !archived);
  // Some servers omit archived wallets.
  for (const wallets of [data.wallets, unarchivedWallets]) {
    const { finance } = convertLegacyBackupToGuest({ data: { ...data, wallets }, media: {} });
    expect(finance).toMatchObject({
      transactions: data.entries.map(({ id }) => ({ id })),
      budgets: [{ name: 'Mèo' }],
    });
    expect(finance.accounts).toContainEqual(expect.objectContaining({ id: 'old', archived: true }));
    expect(activeWallets(finance.accounts).map(({ id }) => id)).toEqual(['cash', 'abroad']);
  }

  const { revision } = await api.loadFinanceSnapshot(token);
  await api.restoreFinance(token, { confirmation: 'RESTORE', expectedRevision: revision, export: exported });
  const wallets = server.stored('wallets', account).map(({ name, archived }) => ({ name, archived }));
  expect(wallets).toEqual(['cash', 'old', 'abroad'].map((name) => ({ name, archived: name === 'old' })));
});

import { emptyGuestFinance } from '@/src/ledger/guestFinance';
import { createGuestFinanceStore } from '@/src/sync/guestFinanceStore';
import { anAccount } from '@/testing/records';
import { bookOnDevice } from './deliverReconciliation';

test('the device tells a refusal from a failure, and books once', async () => {
  const { load, replace, commit, read } = createGuestFinanceStore(true);
  const request = {
    ...{ accountId: 'bank', statementDate: '2026-03-02', statementBalance: 50_000 },
    ...{ selectedTransactionIds: [], reason: 'lãi' },
  };
  await expect(bookOnDevice(commit, 'march', request)).rejects.toThrow('chưa tải xong');
  await load();
  expect(await bookOnDevice(commit, 'march', request)).toBe('refused');

  await replace({ ...emptyGuestFinance(), accounts: [anAccount({ id: 'bank', openingBalance: 0 })] });
  expect(await bookOnDevice(commit, 'march', request)).toBe(50_000);
  expect(await bookOnDevice(commit, 'march', request)).toBe(50_000);
  expect(read().data.transactions).toMatchObject([
    { amount: 50_000, occurredAt: '2026-03-02T12:00:00.000Z', note: 'lãi' },
  ]);
});

import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { moveMutationToConflict } from '@/src/sync/queue/mutationConflicts';
import { enqueueMutation } from '@/src/sync/queue/mutationQueue';
import { aNewKeepsake } from '@/testing/records';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { useCreateBackup } from './useCreateBackup';

jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({ flush: async () => {} }) }));
jest.mock('@/src/sync/GuestFinanceProvider', () => ({ useGuestFinance: () => ({ data: null }) }));
jest.mock('../account/accountBackup', () => ({ exportEncryptedBackup: async () => 0 }));

const createWrapper =
  (owner: string) =>
  ({ children }: { children: ReactNode }) => (
    <AppAppearanceProvider>
      <WithAuth session={createSession(owner)}>{children}</WithAuth>
    </AppAppearanceProvider>
  );

test('shows how many changes are missing in a backup', async () => {
  const { result } = await renderHook(useCreateBackup, { wrapper: createWrapper(lanId) });
  const createAndGetResult = async () => {
    await act(() => result.current.createBackup('tandry', 'mười hai chữ'));
    return result.current.result;
  };
  expect(await createAndGetResult()).toMatchObject({
    ok: true,
    text: expect.not.stringContaining('không có trong file'),
  });

  const payload = { request: { title: 'Phở bò', amount: 50_000 } };
  const mutation = {
    userId: lanId,
    kind: 'transaction.create',
    entityKey: null,
    idempotencyKey: 'key',
    payload,
  };
  await moveMutationToConflict(await enqueueMutation(mutation), 'refused');
  expect(await createAndGetResult()).toMatchObject({
    ok: true,
    text: expect.stringContaining('Một mục chưa gửi được chỉ có trên máy này, không có trong file.'),
  });

  await saveKeepsake(aNewKeepsake({ userId: lanId }));
  expect(await createAndGetResult()).toMatchObject({ text: expect.stringContaining('2 mục chưa gửi được') });
});

test('omits transactions with a rejected category from the backup', async () => {
  const { result } = await renderHook(useCreateBackup, { wrapper: createWrapper(minhId) });
  const change = { userId: minhId, entityKey: null, idempotencyKey: 'key' };
  const category = { clientEntityId: 'pets', request: { name: 'Thú cưng', kind: 'expense' } };
  const rejectedCategory = await enqueueMutation({ ...change, kind: 'category.create', payload: category });
  await moveMutationToConflict(rejectedCategory, 'api_409');
  const expense = { clientEntityId: 'food', request: { title: 'Hạt cho mèo', categoryId: 'pets' } };
  await enqueueMutation({ ...change, kind: 'transaction.create', payload: expense });
  await act(() => result.current.createBackup('tandry', 'mười hai chữ'));
  expect(result.current.result).toMatchObject({
    ok: true,
    text: expect.stringContaining('2 mục chưa gửi được'),
  });
});

import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { moveMutationToConflict } from '@/src/sync/queue/mutationConflicts';
import { enqueueMutation } from '@/src/sync/queue/mutationQueue';
import { aNewKeepsake } from '@/testing/records';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { useBackupMaking } from './useCreateBackup';

jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({ flush: async () => {} }) }));
jest.mock('@/src/sync/GuestFinanceProvider', () => ({ useGuestFinance: () => ({ data: null }) }));
jest.mock('../account/accountBackup', () => ({ exportEncryptedBackup: async () => 0 }));

const wrapperOf =
  (owner: string) =>
  ({ children }: { children: ReactNode }) => (
    <AppAppearanceProvider>
      <WithAuth session={createSession(owner)}>{children}</WithAuth>
    </AppAppearanceProvider>
  );

test('a backup is made without what the server refused, and says how much that is', async () => {
  const { result } = await renderHook(useBackupMaking, { wrapper: wrapperOf(lanId) });
  const told = async () => {
    await act(() => result.current.make('tandry', 'mười hai chữ'));
    return result.current.result;
  };
  expect(await told()).toMatchObject({ ok: true, text: expect.not.stringContaining('không có trong file') });

  const payload = { request: { title: 'Phở bò', amount: 50_000 } };
  const noodles = {
    userId: lanId,
    kind: 'transaction.create',
    entityKey: null,
    idempotencyKey: 'key',
    payload,
  };
  await moveMutationToConflict(await enqueueMutation(noodles), 'refused');
  expect(await told()).toMatchObject({
    ok: true,
    text: expect.stringContaining('Một mục chưa gửi được chỉ có trên máy này, không có trong file.'),
  });

  await saveKeepsake(aNewKeepsake({ userId: lanId }));
  expect(await told()).toMatchObject({ text: expect.stringContaining('2 mục chưa gửi được') });
});

test('nor does it wait for what was recorded under a refused category', async () => {
  const { result } = await renderHook(useBackupMaking, { wrapper: wrapperOf(minhId) });
  const change = { userId: minhId, entityKey: null, idempotencyKey: 'key' };
  const pets = { clientEntityId: 'pets', request: { name: 'Thú cưng', kind: 'expense' } };
  const refused = await enqueueMutation({ ...change, kind: 'category.create', payload: pets });
  await moveMutationToConflict(refused, 'api_409');
  const food = { clientEntityId: 'food', request: { title: 'Hạt cho mèo', categoryId: 'pets' } };
  await enqueueMutation({ ...change, kind: 'transaction.create', payload: food });
  await act(() => result.current.make('tandry', 'mười hai chữ'));
  expect(result.current.result).toMatchObject({
    ok: true,
    text: expect.stringContaining('2 mục chưa gửi được'),
  });
});

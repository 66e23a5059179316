import { renderHook, waitFor } from '@testing-library/react-native';
import { keepsakesCacheKey } from '@/src/keepsakes/keepsakeStore';
import { writeOfflineCache } from '@/src/vault/offlineCache';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { useReminderKeepsakes } from './useReminderKeepsakes';

const mockList = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({ tandryApi: { listKeepsakes: () => mockList() } }));

test('shows reminders for saved keepsakes while offline', async () => {
  await writeOfflineCache(lanId, keepsakesCacheKey, [{ id: 'washer', warrantyUntil: '2027-02-01' }]);
  mockList.mockRejectedValueOnce(new Error('No connection'));
  const session = createSession(lanId);
  const { result, rerender } = await renderHook(
    ({ isConnected }: { isConnected: boolean }) => useReminderKeepsakes(lanId, isConnected),
    {
      initialProps: { isConnected: false },
      wrapper: ({ children }) => <WithAuth session={session}>{children}</WithAuth>,
    },
  );
  await waitFor(() => expect(result.current).toMatchObject([{ id: 'washer' }]));

  mockList.mockResolvedValue({ keepsakes: [{ id: 'fridge', warrantyUntil: '2027-03-01' }] });
  await rerender({ isConnected: true });
  await waitFor(() => expect(result.current).toMatchObject([{ id: 'fridge' }]));
  expect(mockList).toHaveBeenCalledTimes(2);
});

import { act, renderHook } from '@testing-library/react-native';
import { readOfflineCache } from '@/src/vault/offlineCache';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { waitUntil } from '@/testing/waitUntil';
import { useServerPlan } from './useServerPlan';

const mockApi = { setBudgetMethod: jest.fn(), getPlanning: jest.fn() };
jest.mock('@/src/session/tandryApi', () => ({
  get tandryApi() {
    return mockApi;
  },
}));
jest.mock('@/src/sync/GuestFinanceProvider', () => ({ useGuestFinance: () => ({ data: {} }) }));

test('can read offline data while a change is being sent', async () => {
  let completeRequest = () => {};
  mockApi.setBudgetMethod.mockReturnValue(new Promise<void>((resolve) => (completeRequest = resolve)));
  const { result } = await renderHook(() => useServerPlan('2026-03'), {
    wrapper: ({ children }) => <WithAuth session={createSession(lanId)}>{children}</WithAuth>,
  });
  const change = result.current.setMethod('envelope');
  await waitUntil(() => mockApi.setBudgetMethod.mock.calls.length === 1);
  expect(await readOfflineCache(lanId, 'wallets')).toBeNull();
  await act(async () => {
    completeRequest();
    await change;
  });
});

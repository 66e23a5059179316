import { renderHook, waitFor } from '@testing-library/react-native';
import { keepsakesResource } from '@/src/keepsakes/keepsakeStore';
import { writeOfflineCache } from '@/src/vault/offlineCache';
import { aSession, lan, UsedBy } from '@/testing/signedIn';
import { useDueKeepsakes } from './useDueKeepsakes';

jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { listKeepsakes: () => Promise.reject(new Error('No connection')) },
}));

test('a start without a connection silences no deadline that is known', async () => {
  const phone = { id: 'phone', title: 'Điện thoại', returnUntil: null, warrantyUntil: '2027-03-02' };
  await writeOfflineCache(lan, keepsakesResource, [phone]);
  const { result } = await renderHook(() => useDueKeepsakes(lan), {
    wrapper: ({ children }) => <UsedBy session={aSession(lan)}>{children}</UsedBy>,
  });
  await waitFor(() => expect(result.current).toEqual([phone]));
});

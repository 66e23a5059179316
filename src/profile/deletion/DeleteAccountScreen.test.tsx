import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { DeleteAccountScreen } from './DeleteAccountScreen';

const mockSync = { pendingCount: 0, conflictCount: 0 };
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => mockSync }));
jest.mock('expo-router', () => ({ usePathname: () => '/delete-account', useRouter: () => ({}) }));

test('whoever deletes their account hears that what was never sent goes with it', async () => {
  const open = () =>
    renderScreen(
      <WithAuth session={createSession(lanId)}>
        <DeleteAccountScreen />
      </WithAuth>,
    );
  const { unmount } = await open();
  expect(screen.queryByText(/chưa đồng bộ/)).toBeNull();
  await unmount();
  mockSync.pendingCount = 1;
  await open();
  screen.getByText(/chưa đồng bộ.*sẽ mất ngay khi bạn bấm xóa/);
});

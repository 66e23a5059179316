/*
 * Renders the deletion screen for a signed-in user, first without pending changes and then with
 * one, and expects the warning only the second time.
 */
import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { DeleteAccountScreen } from './DeleteAccountScreen';

/**
 * The mocked hook returns this same object each time, so the test can change a count between two
 * renders. Jest lets a mock factory use outer variables only if their names start with `mock`.
 */
const mockSync = { pendingCount: 0, conflictCount: 0 };
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => mockSync }));
jest.mock('expo-router', () => ({ usePathname: () => '/delete-account', useRouter: () => ({}) }));

test('warns that unsynced changes are deleted with the account', async () => {
  const renderDeletion = () =>
    renderScreen(
      <WithAuth session={createSession(lanId)}>
        <DeleteAccountScreen />
      </WithAuth>,
    );
  const { unmount } = await renderDeletion();
  expect(screen.queryByText(/chưa đồng bộ/)).toBeNull();
  await unmount();
  mockSync.pendingCount = 1;
  await renderDeletion();
  screen.getByText(/chưa đồng bộ.*sẽ mất ngay khi bạn bấm xóa/);
});

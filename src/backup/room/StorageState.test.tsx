import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { aSession, lan, UsedBy } from '@/testing/signedIn';
import { StorageState } from './StorageState';

const mockSync = { pendingCount: 0, conflictCount: 0, syncing: false };
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => mockSync }));
jest.mock('expo-router', () => ({ useRouter: () => ({}) }));

test.each([
  ['2 thay đổi đã lưu, chờ đồng bộ', { pendingCount: 2, conflictCount: 0 }],
  ['1 thay đổi cần kiểm tra', { pendingCount: 0, conflictCount: 1 }],
])('as long as something lies on the phone alone, the room for backups says: %s', async (words, counts) => {
  Object.assign(mockSync, counts);
  await renderScreen(
    <UsedBy session={aSession(lan)}>
      <StorageState />
    </UsedBy>,
  );
  screen.getByText(words);
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

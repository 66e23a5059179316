import { screen } from '@testing-library/react-native';
import { saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { aNewKeepsake } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { StorageStatus } from './StorageStatus';

const mockSync = { pendingCount: 0, conflictCount: 0, syncing: false };
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => mockSync }));
let mockUnsavedReceipts = 0;
jest.mock('@/src/receipts/drafts/pendingDrafts', () => ({
  countStartedSaves: async () => mockUnsavedReceipts,
}));
jest.mock('expo-router', () => ({ usePathname: () => '/restore', useRouter: () => ({}) }));

const renderStatus = (owner = lanId) =>
  renderScreen(
    <WithAuth session={createSession(owner)}>
      <StorageStatus />
    </WithAuth>,
  );

test.each([
  ['2 thay đổi đã lưu, chờ đồng bộ', { pendingCount: 2, conflictCount: 0 }],
  ['1 thay đổi cần kiểm tra', { pendingCount: 0, conflictCount: 1 }],
])('shows that changes are not synced yet: %s', async (message, counts) => {
  Object.assign(mockSync, counts);
  await renderStatus();
  screen.getByText(message);
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

test('shows that a keepsake is not synced yet', async () => {
  Object.assign(mockSync, { pendingCount: 0, conflictCount: 0 });
  await saveKeepsake(aNewKeepsake({ userId: lanId }));
  await renderStatus();
  await screen.findByText('1 kỷ vật đã lưu, chờ đồng bộ');
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

test('shows that a receipt is not completely saved yet', async () => {
  mockUnsavedReceipts = 1;
  await renderStatus(minhId);
  await screen.findByText('1 hóa đơn chưa lưu xong');
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

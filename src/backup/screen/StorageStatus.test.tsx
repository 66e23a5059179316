import { screen } from '@testing-library/react-native';
import { saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { aNewKeepsake } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { StorageState } from './StorageStatus';

const mockSync = { pendingCount: 0, conflictCount: 0, syncing: false };
jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => mockSync }));
let mockBegunReceipts = 0;
jest.mock('@/src/receipts/drafts/pendingDrafts', () => ({ countBegunDrafts: async () => mockBegunReceipts }));
jest.mock('expo-router', () => ({ usePathname: () => '/restore', useRouter: () => ({}) }));

const open = (owner = lanId) =>
  renderScreen(
    <WithAuth session={createSession(owner)}>
      <StorageState />
    </WithAuth>,
  );

test.each([
  ['2 thay đổi đã lưu, chờ đồng bộ', { pendingCount: 2, conflictCount: 0 }],
  ['1 thay đổi cần kiểm tra', { pendingCount: 0, conflictCount: 1 }],
])('as long as something lies on the phone alone, the room for backups says: %s', async (words, counts) => {
  Object.assign(mockSync, counts);
  await open();
  screen.getByText(words);
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

test('a keepsake that was never sent lies on the phone alone, too', async () => {
  Object.assign(mockSync, { pendingCount: 0, conflictCount: 0 });
  await saveKeepsake(aNewKeepsake({ userId: lanId }));
  await open();
  await screen.findByText('1 kỷ vật đã lưu, chờ đồng bộ');
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

test('and so does a receipt whose saving has not come to its end', async () => {
  mockBegunReceipts = 1;
  await open(minhId);
  await screen.findByText('1 hóa đơn chưa lưu xong');
  expect(screen.queryByText('Đã đồng bộ lên cloud')).toBeNull();
});

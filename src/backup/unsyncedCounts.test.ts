import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { lanId } from '@/testing/WithAuth';
import { countUnsyncedRecords } from './unsyncedCounts';

test('counts no unsynced changes for a deleted account', async () => {
  await retireOfflineCacheOwner(lanId);
  expect(await countUnsyncedRecords(lanId)).toEqual({
    pendingChanges: 0,
    rejectedChangeCount: 0,
    unsavedReceiptCount: 0,
    keepsakes: 0,
  });
});

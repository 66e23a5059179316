import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { lanId } from '@/testing/WithAuth';
import { countOnlyHere } from './unsyncedCounts';

test('nothing counts for somebody whose data was erased', async () => {
  await retireOfflineCacheOwner(lanId);
  expect(await countOnlyHere(lanId)).toEqual({ changes: 0, refused: 0, receipts: 0, keepsakes: 0 });
});

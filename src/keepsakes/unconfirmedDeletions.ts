import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';

/* Ids of deleted keepsakes that may still exist on the server. */

const deletionsCacheKey = 'keepsakes-deleted';

export const listUnconfirmedDeletions = async (owner: string): Promise<string[]> =>
  (await readOfflineCache<string[]>(owner, deletionsCacheKey))?.value ?? [];

export const addUnconfirmedDeletion = async ({ id, userId }: Keepsake): Promise<void> =>
  writeOfflineCache(userId, deletionsCacheKey, [...(await listUnconfirmedDeletions(userId)), id]);

/** Call this after the keepsake is deleted on the server. */
export async function removeUnconfirmedDeletion({ id, userId }: Keepsake): Promise<void> {
  const deletedIds = await listUnconfirmedDeletions(userId);
  await writeOfflineCache(
    userId,
    deletionsCacheKey,
    deletedIds.filter((other) => other !== id),
  );
}

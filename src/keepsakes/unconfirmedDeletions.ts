import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';

/*
 * The ids of items that the person deleted before the server had said that it knows them. If it does, because only its
 * answer was lost, they go from there with the next list. All of this within the owner's `withKeepsakeOwnerLock`.
 */

const resource = 'keepsakes-deleted';

export const listDeletedUnconfirmed = async (owner: string): Promise<string[]> =>
  (await readOfflineCache<string[]>(owner, resource))?.value ?? [];

export const noteDeletedUnconfirmed = async ({ id, userId }: Keepsake): Promise<void> =>
  writeOfflineCache(userId, resource, [...(await listDeletedUnconfirmed(userId)), id]);

/** Once it is gone: a backup may bring it back. */
export async function forgetDeletedUnconfirmed({ id, userId }: Keepsake): Promise<void> {
  const ids = await listDeletedUnconfirmed(userId);
  await writeOfflineCache(
    userId,
    resource,
    ids.filter((other) => other !== id),
  );
}

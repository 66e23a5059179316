import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';
import { keepsakesCacheKey } from './keepsakeStore';

/** Returns the latest keepsakes from the server that are stored on this device, or null if there are none. */
export const readCachedKeepsakes = async (owner: string): Promise<Keepsake[] | null> =>
  (await readOfflineCache<Keepsake[]>(owner, keepsakesCacheKey))?.value ?? null;

export const getCachedKeepsake = async ({ id, userId }: Keepsake): Promise<Keepsake | undefined> =>
  (await readCachedKeepsakes(userId))?.find((item) => item.id === id);

/** Call this only within `withKeepsakeOwnerLock`, so that no other change is lost. */
export const updateCachedKeepsakes = async (
  owner: string,
  update: (items: Keepsake[]) => Keepsake[],
): Promise<void> =>
  writeOfflineCache(owner, keepsakesCacheKey, update((await readCachedKeepsakes(owner)) ?? []));

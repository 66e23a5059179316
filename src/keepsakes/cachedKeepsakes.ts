import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';
import { keepsakesCacheKey } from './keepsakeStore';

/** Returns the keepsakes that were last loaded from the server, or null if they were never loaded. */
export const readCachedKeepsakes = async (owner: string): Promise<Keepsake[] | null> =>
  (await readOfflineCache<Keepsake[]>(owner, keepsakesCacheKey))?.value ?? null;

export const getCachedKeepsake = async ({ id, userId }: Keepsake): Promise<Keepsake | undefined> =>
  (await readCachedKeepsakes(userId))?.find((item) => item.id === id);

/** Call this only within `withKeepsakeOwnerLock`. Otherwise, one of two simultaneous changes would be lost. */
export const updateCachedKeepsakes = async (
  owner: string,
  update: (items: Keepsake[]) => Keepsake[],
): Promise<void> =>
  writeOfflineCache(owner, keepsakesCacheKey, update((await readCachedKeepsakes(owner)) ?? []));

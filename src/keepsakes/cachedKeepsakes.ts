import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';
import { keepsakesResource } from './keepsakeStore';

/** The keepsakes of an account as this device saw them last; null when it never has. */
export const readCachedKeepsakes = async (owner: string): Promise<Keepsake[] | null> =>
  (await readOfflineCache<Keepsake[]>(owner, keepsakesResource))?.value ?? null;

export const cachedKeepsake = async ({ id, userId }: Keepsake): Promise<Keepsake | undefined> =>
  (await readCachedKeepsakes(userId))?.find((item) => item.id === id);

/** Only within the owner's `withKeepsakeOwnerLock`: two changes at once would lose one. */
export const changeCachedKeepsakes = async (
  owner: string,
  change: (items: Keepsake[]) => Keepsake[],
): Promise<void> =>
  writeOfflineCache(owner, keepsakesResource, change((await readCachedKeepsakes(owner)) ?? []));

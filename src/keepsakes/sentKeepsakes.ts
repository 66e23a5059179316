import { createOwnerLock } from '@/src/platform/locks';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';
import { isKeepsakeReplayConfirmed, sameKeepsakeOutbox } from './keepsakeOutbox';

/* Remembers which changes this device has sent, even if the server's reply is lost. */

const sentChangesCacheKey = 'keepsakes-sent';
/** Only the latest changes are remembered. */
const maxSentChanges = 100;
const runWithSentChangesLock = createOwnerLock();

/** Returns the changes that this device has sent, newest first. */
const listSentChanges = async (owner: string): Promise<Keepsake[]> =>
  (await readOfflineCache<Keepsake[]>(owner, sentChangesCacheKey))?.value ?? [];

/** Call this before the change is sent. */
export const recordSentChange = (item: Keepsake): Promise<void> =>
  runWithSentChangesLock(item.userId, async () => {
    const previousChanges = await listSentChanges(item.userId);
    if (previousChanges.some((other) => sameKeepsakeOutbox(item, other))) return;
    await writeOfflineCache(
      item.userId,
      sentChangesCacheKey,
      [item, ...previousChanges].slice(0, maxSentChanges),
    );
  });

/** Returns the server paths of all photos that this device has sent for a keepsake. */
export const getSentPhotoPaths = async (item: Keepsake): Promise<string[]> =>
  (await listSentChangesOfItem(item)).flatMap(({ mediaPath }) => mediaPath ?? []);

const listSentChangesOfItem = async ({ id, userId }: Keepsake): Promise<Keepsake[]> =>
  (await listSentChanges(userId)).filter((item) => item.id === id);

/** The version number that the server gives to a new keepsake. */
export const firstVersion = 1;

/** Returns the version number that the keepsake should have on the server. */
export async function getExpectedVersion(
  change: Keepsake,
  serverItem: Keepsake | undefined,
): Promise<number | undefined> {
  const { version = 0 } = change;
  if (!serverItem) return version || undefined;
  const sentChanges = await listSentChangesOfItem(change);
  const matchesServerItem = (sentChange: Keepsake) =>
    (sentChange.version ?? 0) >= version &&
    isKeepsakeReplayConfirmed(sentChange, serverItem, sentChange.mediaPath);
  // Older versions of the app didn't remember which changes they had sent.
  if (sentChanges.some(matchesServerItem) || (!version && sentChanges.length === 0))
    return serverItem.version;
  return version || firstVersion;
}

import { createOwnerLock } from '@/src/platform/locks';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import type { Keepsake } from './keepsake';
import { isKeepsakeReplayConfirmed, sameKeepsakeOutbox } from './keepsakeOutbox';

/*
 * What this device has sent of an account's keepsakes. An answer may be lost, and the person go on editing: then only this
 * tells that what the server holds is their own work.
 */

const resource = 'keepsakes-sent';
/** More than anybody sends between two answers. */
const mostKept = 100;
const inTurn = createOwnerLock();

/** The latest first, each with the version that it was to follow and with its photo's place on the server. */
const listSent = async (owner: string): Promise<Keepsake[]> =>
  (await readOfflineCache<Keepsake[]>(owner, resource))?.value ?? [];

/** Before anything of it is sent. */
export const noteSent = (item: Keepsake): Promise<void> =>
  inTurn(item.userId, async () => {
    const earlier = await listSent(item.userId);
    if (earlier.some((other) => sameKeepsakeOutbox(item, other))) return;
    await writeOfflineCache(item.userId, resource, [item, ...earlier].slice(0, mostKept));
  });

/** Where photos of an item may lie on the server. */
export const sentPhotosOf = async (item: Keepsake): Promise<string[]> =>
  (await listSentOf(item)).flatMap(({ mediaPath }) => mediaPath ?? []);

const listSentOf = async ({ id, userId }: Keepsake): Promise<Keepsake[]> =>
  (await listSent(userId)).filter((item) => item.id === id);

/** What the server calls an item that was just made. */
export const firstVersion = 1;

/**
 * The version that a change follows. Since the person saw the item, an earlier change of theirs may have reached the
 * server: its answer was lost, or came while the form was open.
 */
export async function versionBefore(
  change: Keepsake,
  listed: Keepsake | undefined,
): Promise<number | undefined> {
  const { version = 0 } = change;
  if (!listed) return version || undefined;
  const sent = await listSentOf(change);
  const isOurs = (earlier: Keepsake) =>
    (earlier.version ?? 0) >= version && isKeepsakeReplayConfirmed(earlier, listed, earlier.mediaPath);
  // Older versions of the app didn't note what they sent.
  if (sent.some(isOurs) || (!version && sent.length === 0)) return listed.version;
  return version || firstVersion;
}

import type { Keepsake } from '@/src/keepsakes/keepsake';
import { listKeepsakes, replaceKeepsakesForOwner, wayBackResource } from '@/src/keepsakes/keepsakeStore';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { deleteGuestReceipt } from '@/src/receipts/library/guestReceipts';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { hasOfflineCache } from '@/src/vault/offlineCacheDatabase';

/** What a restore changes before the finance document, so that it can be taken back after the phone has stopped. */
interface WayBack {
  oldKeepsakes: Keepsake[];
  newKeepsakes: string[];
  newReceipts: string[];
}

/** Stored in the same moment as the restored document: from then on nothing leads back. */
export const noWayBack = { [wayBackResource]: null };

export const noteWayBack = (wayBack: WayBack): Promise<void> =>
  writeOfflineCache(guestOwnerId, wayBackResource, wayBack);

/** Takes back what a restore has changed that didn't come to its end. */
export async function goBack(): Promise<void> {
  if (!(await hasOfflineCache())) return;
  // One that can't be read any more leads to data that can't be read either.
  const stored = await readOfflineCache<WayBack | null>(guestOwnerId, wayBackResource).catch(() => null);
  if (!stored?.value) return;
  const { oldKeepsakes, newKeepsakes, newReceipts } = stored.value;
  const known = new Set([...newKeepsakes, ...oldKeepsakes.map(({ id }) => id)]);
  const madeSince = (await listKeepsakes(guestOwnerId)).filter(({ id }) => !known.has(id));
  await replaceKeepsakesForOwner(guestOwnerId, [...madeSince, ...oldKeepsakes]);
  for (const id of newReceipts) await deleteGuestReceipt(id);
  await writeOfflineCache(guestOwnerId, wayBackResource, null);
}

import type { Keepsake } from '@/src/keepsakes/keepsake';
import {
  listKeepsakes,
  replaceKeepsakesForOwner,
  restoreJournalCacheKey,
} from '@/src/keepsakes/keepsakeStore';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { deleteGuestReceipt } from '@/src/receipts/library/guestReceipts';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import { hasOfflineCache } from '@/src/vault/offlineCacheDatabase';

/** The data that is needed to undo an unfinished restore. */
interface RestoreJournal {
  oldKeepsakes: Keepsake[];
  newKeepsakes: string[];
  newReceipts: string[];
}

/** Saved when a restore has finished, so that it isn't undone. */
export const emptyRestoreJournal = { [restoreJournalCacheKey]: null };

export const writeRestoreJournal = (journal: RestoreJournal): Promise<void> =>
  writeOfflineCache(guestOwnerId, restoreJournalCacheKey, journal);

/** Undoes an unfinished restore. */
export async function rollBackRestore(): Promise<void> {
  if (!(await hasOfflineCache())) return;
  // If this data is unreadable, the restore can't be undone.
  const storedJournal = await readOfflineCache<RestoreJournal | null>(
    guestOwnerId,
    restoreJournalCacheKey,
  ).catch(() => null);
  if (!storedJournal?.value) return;
  const { oldKeepsakes, newKeepsakes, newReceipts } = storedJournal.value;
  const keepsakeIdsInJournal = new Set([...newKeepsakes, ...oldKeepsakes.map(({ id }) => id)]);
  const keepsakesAddedLater = (await listKeepsakes(guestOwnerId)).filter(
    ({ id }) => !keepsakeIdsInJournal.has(id),
  );
  await replaceKeepsakesForOwner(guestOwnerId, [...keepsakesAddedLater, ...oldKeepsakes]);
  for (const id of newReceipts) await deleteGuestReceipt(id);
  await writeOfflineCache(guestOwnerId, restoreJournalCacheKey, null);
}

/*
 * Erases the receipt data of one retired owner: the owner's own folder, matching photos in the
 * shared folder, the draft rows and the cached photos. The rows of all owners are read first,
 * because they decide which shared photos belong to this owner alone.
 */
import { getOwnerFolder, getStoreFolder } from '@/src/photos/ownerFolders';
import { cacheFolder, deleteFile, deleteFolder, documentsFolder, listFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';
import { getDraftIdFromFileName } from './draftImageFiles';
import { openPendingDraftDatabase } from './pendingDraftRows';

/** Deletes all receipt drafts and photos of an owner. Call `retireOfflineCacheOwner` before this function. */
export async function purgeRetiredReceiptOwner(owner: string): Promise<void> {
  const receiptFolder = getOwnerFolder(documentsFolder, 'receipt', owner);
  // Nothing has been deleted at this point, so an owner who isn't retired keeps all data.
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error('Receipt owner must be retired before erasure');
  }
  const database = await openPendingDraftDatabase();
  const drafts = await database.all<{ id: string; owner: string; image: string }>(
    'SELECT LOWER(id) AS id, user_id AS owner, LOWER(image_uri) AS image FROM pending_receipt_drafts',
  );
  const otherOwnersDrafts = drafts.filter((draft) => draft.owner !== owner);
  const otherOwnersDraftIds = new Set(otherOwnersDrafts.map(({ id }) => id));
  const otherOwnersImages = new Set(otherOwnersDrafts.map(({ image }) => image));
  // A file name yields only a draft id, so an id that another owner also uses can't prove whose
  // photo it is. Such ids are left out.
  const ownDraftIds = new Set(
    drafts.filter((draft) => draft.owner === owner && !otherOwnersDraftIds.has(draft.id)).map(({ id }) => id),
  );

  await deleteFolder(receiptFolder);
  // Older versions of the app stored the photos of all owners in one folder.
  for (const { uri, name } of await listFolder(getStoreFolder(documentsFolder, 'receipt'))) {
    const id = getDraftIdFromFileName(name)?.toLowerCase();
    // The photo also stays if a draft of another owner points to it. Both sides are in lower case,
    // like the SQL result.
    if (id && ownDraftIds.has(id) && !otherOwnersImages.has(uri.toLowerCase())) await deleteFile(uri);
  }
  // The rows go after the files. If deleting a file throws, they are still there, and a second run
  // can work out the same draft ids.
  await database.transaction((tx) => tx.run('DELETE FROM pending_receipt_drafts WHERE user_id = ?', [owner]));
  await deleteFolder(`${cacheFolder}receipt-photos/${owner}/`);
}

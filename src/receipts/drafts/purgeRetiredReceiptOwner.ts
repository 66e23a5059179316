import { ownerFolder, sharedFolder } from '@/src/photos/ownerFolders';
import { cacheFolder, deleteFile, deleteFolder, documentsFolder, listFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';
import { draftIdOf } from './draftImageFiles';
import { pendingDraftDatabase } from './pendingDraftRows';

/** Erases an owner's drafts and receipt photos. Nobody else touches them any more, since the owner is retired. */
export async function purgeRetiredReceiptOwner(owner: string): Promise<void> {
  const folder = ownerFolder(documentsFolder, 'receipt', owner);
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error('Receipt owner must be retired before erasure');
  }
  const database = await pendingDraftDatabase();
  const drafts = await database.all<{ id: string; owner: string; image: string }>(
    'SELECT LOWER(id) AS id, user_id AS owner, LOWER(image_uri) AS image FROM pending_receipt_drafts',
  );
  const others = drafts.filter((draft) => draft.owner !== owner);
  const othersIds = new Set(others.map(({ id }) => id));
  const othersImages = new Set(others.map(({ image }) => image));
  const ids = new Set(
    drafts.filter((draft) => draft.owner === owner && !othersIds.has(draft.id)).map(({ id }) => id),
  );

  await deleteFolder(folder);
  // Older versions kept the photos of all owners in one folder.
  for (const { uri, name } of await listFolder(sharedFolder(documentsFolder, 'receipt'))) {
    const id = draftIdOf(name)?.toLowerCase();
    if (id && ids.has(id) && !othersImages.has(uri.toLowerCase())) await deleteFile(uri);
  }
  await database.transaction((tx) => tx.run('DELETE FROM pending_receipt_drafts WHERE user_id = ?', [owner]));
  await deleteFolder(`${cacheFolder}receipt-photos/${owner}/`);
}

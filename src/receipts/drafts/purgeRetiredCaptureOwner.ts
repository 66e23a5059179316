import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';
import { captureDatabase } from './captureDatabase';
import { plainCopiesOf, sealedPhotosOf } from './capturePhotos';

/** Erases an owner's captures. Nobody else touches them any more, since the owner is retired. */
export async function purgeRetiredCaptureOwner(owner: string): Promise<void> {
  const folders = [sealedPhotosOf(owner), plainCopiesOf(owner)];
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error('Capture owner must be retired before erasure');
  }
  for (const folder of folders) await deleteFolder(folder);
  const database = await captureDatabase();
  await database.transaction(async (tx) => {
    for (const table of ['capture_drafts', 'capture_ocr_intents', 'capture_picker_attempts']) {
      await tx.run(`DELETE FROM ${table} WHERE owner_id = ?`, [owner]);
    }
  });
}

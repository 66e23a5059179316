import { dayMs } from '@/src/ledger/timeZoneDays';
import { cacheFolder, deleteFile, listFolder } from '@/src/platform/files';
import { hasOfflineCache } from '@/src/vault/offlineCacheDatabase';

/** Where the camera, the picker and the editing of pictures put their files: on Android, and in a browser. */
const folders = ['Camera/', 'ImagePicker/', 'ImageManipulator/', 'camera/', 'picked/', 'images/'];

/**
 * Deletes the photos that everybody could read. They are left when the app ends while somebody looks at one. What is
 * photographed after `start` is still needed.
 */
export async function deleteUnencryptedPhotos(start = Date.now()): Promise<void> {
  // Another tab may be at work with them. This one gets its answer once that is closed.
  await hasOfflineCache();
  const photos = await Promise.all(folders.map((folder) => listFolder(cacheFolder + folder)));
  for (const { uri, modifiedAt } of photos.flat()) if (modifiedAt < start) await deleteFile(uri);
  // Receipts that were shared have a day: nobody tells when the other app has read them.
  const shared = (await listFolder(`${cacheFolder}`)).filter(({ name }) => /^tandry-.*\.jpg$/.test(name));
  for (const { uri, modifiedAt } of shared) if (modifiedAt < start - dayMs) await deleteFile(uri);
}

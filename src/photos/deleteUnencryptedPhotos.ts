import { dayMs } from '@/src/ledger/timeZoneDays';
import { cacheFolder, deleteFile, listFolder } from '@/src/platform/files';
import { hasOfflineCache } from '@/src/vault/offlineCacheDatabase';

/** The cache folders of the camera, the photo picker and the image editor, on Android and in browsers. */
const unencryptedPhotoFolders = [
  'Camera/',
  'ImagePicker/',
  'ImageManipulator/',
  'camera/',
  'picked/',
  'images/',
];

/**
 * Deletes unencrypted photos that were saved before `olderThan` (milliseconds since 1970). They remain in the cache if
 * the app is closed while it shows or edits a photo.
 */
export async function deleteUnencryptedPhotos(olderThan = Date.now()): Promise<void> {
  // This call waits until all other tabs are closed, because they may still use the photos.
  await hasOfflineCache();
  const photosByFolder = await Promise.all(
    unencryptedPhotoFolders.map((folder) => listFolder(cacheFolder + folder)),
  );
  for (const { uri, modifiedAt } of photosByFolder.flat()) if (modifiedAt < olderThan) await deleteFile(uri);
  // Keeps shared receipts for a day, because the app that received them may read them later.
  const sharedReceipts = (await listFolder(`${cacheFolder}`)).filter(({ name }) =>
    /^tandry-.*\.jpg$/.test(name),
  );
  for (const { uri, modifiedAt } of sharedReceipts) if (modifiedAt < olderThan - dayMs) await deleteFile(uri);
}

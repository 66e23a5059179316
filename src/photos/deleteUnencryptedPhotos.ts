import { msPerDay } from '@/src/ledger/timeZoneDays';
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

/** Deletes old unencrypted photos. They can remain in the cache if the app is closed while it edits a photo. */
export async function deleteUnencryptedPhotos(olderThan = Date.now()): Promise<void> {
  // Waits until all other browser tabs with the app are closed, because they may still use the photos.
  await hasOfflineCache();
  const photosByFolder = await Promise.all(
    unencryptedPhotoFolders.map((folder) => listFolder(cacheFolder + folder)),
  );
  for (const { uri, modifiedAt } of photosByFolder.flat()) if (modifiedAt < olderThan) await deleteFile(uri);
  // Shared receipts are kept for a day, because the other app may still read them.
  const sharedReceipts = (await listFolder(`${cacheFolder}`)).filter(({ name }) =>
    /^tandry-.*\.jpg$/.test(name),
  );
  for (const { uri, modifiedAt } of sharedReceipts)
    if (modifiedAt < olderThan - msPerDay) await deleteFile(uri);
}

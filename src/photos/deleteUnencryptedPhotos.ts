import { dayMs } from '@/src/ledger/timeZoneDays';
import { cacheFolder, deleteFile, listFolder } from '@/src/platform/files';
import { hasOfflineCache } from '@/src/vault/offlineCacheDatabase';

/**
 * The cache folders in which the camera, the photo picker and the image editor save their files, on Android and in a
 * browser.
 */
const folders = ['Camera/', 'ImagePicker/', 'ImageManipulator/', 'camera/', 'picked/', 'images/'];

/**
 * Deletes unencrypted photos from the cache. They remain there if the app is closed while it shows or edits a photo.
 * Photos that are newer than `start` (milliseconds since 1970) may still be in use and are kept.
 */
export async function deleteUnencryptedPhotos(start = Date.now()): Promise<void> {
  // Another tab may be using the photos. This call waits until that tab is closed.
  await hasOfflineCache();
  const photos = await Promise.all(folders.map((folder) => listFolder(cacheFolder + folder)));
  for (const { uri, modifiedAt } of photos.flat()) if (modifiedAt < start) await deleteFile(uri);
  // Shared receipts are kept for a day, because the app can't know when the receiving app has read them.
  const shared = (await listFolder(`${cacheFolder}`)).filter(({ name }) => /^tandry-.*\.jpg$/.test(name));
  for (const { uri, modifiedAt } of shared) if (modifiedAt < start - dayMs) await deleteFile(uri);
}

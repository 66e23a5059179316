import { cacheFolder, copyFile, deleteFile, downloadFile, getFileInfo, moveFile } from '@/src/platform/files';
import { supabase } from '@/src/session/supabase';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { createReceiptPhotoLoader } from './receiptPhotoLoader';

/* Stores copies of receipt photos from the server on the device. */

/** Returns the file where the copy of a photo is stored. Null if the path can't be used as a file name. */
export function receiptPhotoFile(path: string): string | null {
  const [owner = '', ...names] = path.split('/');
  const isSafeFileName = (name: string) => /^[A-Za-z0-9_.-]+$/.test(name) && name !== '.' && name !== '..';
  if (!cacheFolder || !/^[a-zA-Z0-9_-]{1,128}$/.test(owner)) return null;
  if (names.length === 0 || !names.every(isSafeFileName)) return null;
  return `${cacheFolder}receipt-photos/${owner}/${names.join('!')}`;
}

const createTempPath = (file: string) =>
  `${file}.${Date.now()}-${Math.random().toString(36).slice(2, 10)}.part`;

const moveIntoCache = (owner: string, tempFile: string, file: string) =>
  withLocalOwnerAccess(owner, () => moveFile(tempFile, file));

/** The whole app uses this function, so that no photo is downloaded twice at the same time. */
export const { load: loadCloudReceiptImage } = createReceiptPhotoLoader({
  photoFile: receiptPhotoFile,
  fileExists: async (file) => ((await getFileInfo(file))?.size ?? 0) > 0,
  async createSignedUrl(path, seconds) {
    const supabaseClient = await supabase();
    const signedUrlReply = await supabaseClient?.storage.from('tandry-media').createSignedUrl(path, seconds);
    return signedUrlReply?.data?.signedUrl ?? null;
  },
  downloadToTemp: (url, tempFile, signal) => downloadFile(url, tempFile, { signal }),
  moveIntoCache,
  deleteCachedFile: (owner, file) => withLocalOwnerAccess(owner, () => deleteFile(file)),
  deleteTempFile: deleteFile,
  tempPath: createTempPath,
});

/** Adds the photo of a new receipt to the cache, so that it doesn't have to be downloaded. */
export async function seedReceiptPhotoCache(
  owner: string,
  path: string,
  source: string,
): Promise<string | null> {
  const file = path.startsWith(`${owner}/`) && source ? receiptPhotoFile(path) : null;
  if (!file) return null;
  const tempFile = createTempPath(file);
  try {
    await copyFile(source, tempFile);
    await moveIntoCache(owner, tempFile, file);
    return file;
  } catch {
    await deleteFile(tempFile).catch(() => {});
    return null;
  }
}

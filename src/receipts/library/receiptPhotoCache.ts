import { cacheFolder, copyFile, deleteFile, downloadFile, getFileInfo, moveFile } from '@/src/platform/files';
import { supabase } from '@/src/session/supabase';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { createReceiptPhotoLoader } from './receiptPhotoLoader';

/*
 * Plain copies of the receipt photos that lie on the server, in a folder an owner. Whatever changes in it changes in the
 * owner's turn, so that nothing appears there any more once the owner's data are erased.
 */

/** The copy of a photo on the server; null when its path can't be the name of a file of ours. */
export function receiptPhotoFile(path: string): string | null {
  const [owner = '', ...names] = path.split('/');
  const isPlain = (name: string) => /^[A-Za-z0-9_.-]+$/.test(name) && name !== '.' && name !== '..';
  if (!cacheFolder || !/^[a-zA-Z0-9_-]{1,128}$/.test(owner)) return null;
  if (names.length === 0 || !names.every(isPlain)) return null;
  return `${cacheFolder}receipt-photos/${owner}/${names.join('!')}`;
}

const tempPath = (file: string) => `${file}.${Date.now()}-${Math.random().toString(36).slice(2, 10)}.part`;

const moveIntoCache = (owner: string, temp: string, file: string) =>
  withLocalOwnerAccess(owner, () => moveFile(temp, file));

/** The app's one loader of receipt photos from the server. */
export const { load: loadCloudReceiptImage } = createReceiptPhotoLoader({
  photoFile: receiptPhotoFile,
  fileExists: async (file) => ((await getFileInfo(file))?.size ?? 0) > 0,
  async createSignedUrl(path, seconds) {
    const backend = await supabase();
    const reply = await backend?.storage.from('tandry-media').createSignedUrl(path, seconds);
    return reply?.data?.signedUrl ?? null;
  },
  downloadToTemp: (url, temp, signal) => downloadFile(url, temp, { signal }),
  moveIntoCache,
  deleteCachedFile: (owner, file) => withLocalOwnerAccess(owner, () => deleteFile(file)),
  deleteTempFile: deleteFile,
  tempPath,
});

/** Keeps the photo of a receipt that was just saved, so that nobody has to download it. Null when that fails. */
export async function seedReceiptPhotoCache(
  owner: string,
  path: string,
  source: string,
): Promise<string | null> {
  const file = path.startsWith(`${owner}/`) && source ? receiptPhotoFile(path) : null;
  if (!file) return null;
  const temp = tempPath(file);
  try {
    await copyFile(source, temp);
    await moveIntoCache(owner, temp, file);
    return file;
  } catch {
    await deleteFile(temp).catch(() => {});
    return null;
  }
}

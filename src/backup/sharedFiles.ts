import { msPerDay } from '@/src/ledger/timeZoneDays';
import { requirePhotoWriteSpace } from '@/src/photos/photoPayload';
import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, deleteFile, getFreeSpace, listFolder, writeText } from '@/src/platform/files';
import { canShare, type SharedFile, shareFile } from '@/src/platform/sharing';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';

/** Writes the text to a temporary file, and opens the share sheet. */
export async function shareText(
  owner: string,
  text: string | string[],
  extension: string,
  mimeType: string,
): Promise<void> {
  if (!cacheFolder || !(await canShare())) {
    throw new Error('Không thể chia sẻ bản sao trên thiết bị này.');
  }
  await deleteTemporaryFiles().catch(() => {});
  const textLength = [text].flat().reduce((sum, piece) => sum + piece.length, 0);
  requirePhotoWriteSpace(await getFreeSpace(), textLength);
  const fileUri = `${cacheFolder}tandry-${randomUuid()}.${extension}`;
  await withLocalOwnerAccess(owner, () => writeText(fileUri, text));
  await shareExportFile(fileUri, { title: 'Lưu dữ liệu TanDry', mimeType });
}

/** Opens the share sheet. Throws if the user cancels it. */
export async function shareExportFile(fileUri: string, options: SharedFile): Promise<void> {
  if (!(await shareFile(fileUri, options))) throw new Error('Bạn đã đóng bảng chia sẻ mà chưa chọn nơi lưu.');
}

/** Temporary folders with copies of files that the user picked. */
const pickedFileFolders = ['DocumentPicker/', 'picked/'];

/** Deletes temporary files that are older than `modifiedBefore`. */
export async function deleteTemporaryFiles(modifiedBefore = Number.POSITIVE_INFINITY): Promise<void> {
  if (!cacheFolder) return;
  const createdFiles = (await listFolder(cacheFolder)).filter(({ name }) => name.startsWith('tandry-'));
  const pickedFiles = await Promise.all(pickedFileFolders.map((folder) => listFolder(cacheFolder + folder)));
  for (const { uri, name, modifiedAt } of [...createdFiles, ...pickedFiles.flat()]) {
    const isBackupOrExport = /\.(tandry|json|csv)$/i.test(name);
    if (isBackupOrExport && modifiedAt < modifiedBefore) await deleteFile(uri);
  }
}

/** Keeps files for a day, because another app may still be reading them. */
export const deleteOldTemporaryFiles = (now = Date.now()): Promise<void> =>
  deleteTemporaryFiles(now - msPerDay);

import { dayMs } from '@/src/ledger/timeZoneDays';
import { requirePhotoWriteSpace } from '@/src/photos/photoPayload';
import { randomUuid } from '@/src/platform/encryption';
import { cacheFolder, deleteFile, getFreeSpace, listFolder, writeText } from '@/src/platform/files';
import { canShare, type SharedFile, shareFile } from '@/src/platform/sharing';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';

/** Hands a text to the share sheet as a file, and lets go of the earlier ones. `owner`: whose data it is. */
export async function shareText(
  owner: string,
  text: string | string[],
  extension: string,
  mimeType: string,
): Promise<void> {
  if (!cacheFolder || !(await canShare())) {
    throw new Error('Không thể chia sẻ bản sao trên thiết bị này.');
  }
  await removeCopies().catch(() => {});
  const length = [text].flat().reduce((sum, piece) => sum + piece.length, 0);
  requirePhotoWriteSpace(await getFreeSpace(), length);
  const file = `${cacheFolder}tandry-${randomUuid()}.${extension}`;
  await withLocalOwnerAccess(owner, () => writeText(file, text));
  await shareCopy(file, { title: 'Lưu dữ liệu TanDry', mimeType });
}

/** Opens the share sheet. Fails when it was closed without a choice, where that is known: nobody has the file then. */
export async function shareCopy(file: string, as: SharedFile): Promise<void> {
  if (!(await shareFile(file, as))) throw new Error('Bạn đã đóng bảng chia sẻ mà chưa chọn nơi lưu.');
}

/** Where copies of what was picked lie; in the first one, those of older versions. */
const pickedFolders = ['DocumentPicker/', 'picked/'];

/** Deletes the files that were made for another app before then, and the copies of chosen ones. */
export async function removeCopies(until = Number.POSITIVE_INFINITY): Promise<void> {
  if (!cacheFolder) return;
  const made = (await listFolder(cacheFolder)).filter(({ name }) => name.startsWith('tandry-'));
  const picked = await Promise.all(pickedFolders.map((folder) => listFolder(cacheFolder + folder)));
  for (const { uri, name, modifiedAt } of [...made, ...picked.flat()]) {
    const isCopy = /\.(tandry|json|csv)$/i.test(name);
    if (isCopy && modifiedAt < until) await deleteFile(uri);
  }
}

/** They have a day: nobody tells when the other app has read them. */
export const removeOldCopies = (now = Date.now()): Promise<void> => removeCopies(now - dayMs);

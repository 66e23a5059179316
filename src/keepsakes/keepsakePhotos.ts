import { isDirectlyIn, ownerFolder } from '@/src/photos/ownerFolders';
import { createPhotoLeaseGate } from '@/src/photos/photoLeases';
import { cleanupPhotos } from '@/src/photos/photoOrphans';
import {
  MAX_PHOTO_BYTES,
  type PhotoPayload,
  type PhotoType,
  photoPayload,
  photoTypeOf,
  requirePhotoWriteSpace,
} from '@/src/photos/photoPayload';
import { createPhotoVault } from '@/src/photos/photoVault';
import { fromBase64, randomUuid } from '@/src/platform/encryption';
import { documentsFolder, getFileInfo, getFreeSpace, readBytes } from '@/src/platform/files';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';

const leases = createPhotoLeaseGate();
const photos = createPhotoVault('keepsake-photo');

/** No photo of the owner is cleaned away while the task runs. Take it first, and the owner's turn within it. */
export const withKeepsakePhotoLease = leases.use;

/** Photos that were picked on this device. */
export const pickedPhotosOf = (owner: string) => ownerFolder(documentsFolder, 'keepsake', owner);
/** Copies of photos that lie on the server. */
export const copiedPhotosOf = (owner: string) => ownerFolder(documentsFolder, 'keepsake copy', owner);
export const keepsakeFoldersOf = (owner: string) => [pickedPhotosOf(owner), copiedPhotosOf(owner)];

const withPhotos = <T>(owner: string, task: () => Promise<T>) =>
  withKeepsakePhotoLease(owner, () => withLocalOwnerAccess(owner, task));

export function keepsakePhotoMime(bytes: Uint8Array): PhotoType {
  if (bytes.length > MAX_PHOTO_BYTES) throw new Error('Ảnh vượt giới hạn 10 MB.');
  const type = photoTypeOf(bytes);
  if (!type) throw new Error('Định dạng ảnh không được hỗ trợ.');
  return type;
}

function checkOwned(owner: string, uri: string): void {
  if (!isDirectlyIn(keepsakeFoldersOf(owner), uri)) throw new Error('Ảnh không thuộc tài khoản hiện tại.');
}

/** Seals a photo into a file of its own. `copyName`: it is the copy of a photo on the server; the first one stays. */
export const writeKeepsakePhoto = (owner: string, bytes: Uint8Array, copyName?: string): Promise<string> =>
  withPhotos(owner, async () => {
    const mime = keepsakePhotoMime(bytes);
    requirePhotoWriteSpace(await getFreeSpace(), 3 * bytes.length);
    const uri = copyName
      ? `${copiedPhotosOf(owner)}${copyName}.enc`
      : `${pickedPhotosOf(owner)}${randomUuid()}.enc`;
    checkOwned(owner, uri);
    if (!(await getFileInfo(uri))) await photos.write(owner, uri, photoPayload(mime, bytes));
    return uri;
  });

export const readKeepsakePhoto = (owner: string, uri: string): Promise<PhotoPayload> =>
  withPhotos(owner, async () => {
    checkOwned(owner, uri);
    if (!uri.endsWith('.enc')) {
      // Older versions didn't seal.
      const bytes = await readBytes(uri);
      return photoPayload(keepsakePhotoMime(bytes), bytes);
    }
    const photo = await photos.read(owner, uri);
    const start = fromBase64(photo.base64.slice(0, 16));
    if (keepsakePhotoMime(start) !== photo.mime) throw new Error('Ảnh mã hóa không hợp lệ.');
    return photo;
  });

/** Something that an image view can draw. */
export async function keepsakePhotoSource(owner: string, uri: string): Promise<string> {
  const { mime, base64 } = await readKeepsakePhoto(owner, uri);
  return `data:${mime};base64,${base64}`;
}

/** Deletes old photos that are not among those listed; gives their number, or null when the owner's photos are in use. */
export const cleanupKeepsakePhotos = async (
  owner: string,
  listInUse: () => Promise<string[]>,
  now?: number,
): Promise<number | null> =>
  cleanupPhotos({ leases, owner, folders: keepsakeFoldersOf(owner), listInUse, now });

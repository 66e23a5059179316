import { getOwnerFolder, isFileDirectlyInFolders } from '@/src/photos/ownerFolders';
import { createPhotoLeaseGate } from '@/src/photos/photoLeases';
import { cleanupPhotos } from '@/src/photos/photoOrphans';
import {
  createPhotoPayload,
  detectPhotoType,
  MAX_PHOTO_BYTES,
  type PhotoPayload,
  type PhotoType,
  requirePhotoWriteSpace,
} from '@/src/photos/photoPayload';
import { createPhotoVault } from '@/src/photos/photoVault';
import { fromBase64, randomUuid } from '@/src/platform/encryption';
import { documentsFolder, getFileInfo, getFreeSpace, readBytes } from '@/src/platform/files';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';

const photoLeases = createPhotoLeaseGate();
const photoVault = createPhotoVault('keepsake-photo');

/** Prevents the deletion of the user's photos while a task runs. Never call this within `withLocalOwnerAccess`. */
export const withKeepsakePhotoLease = photoLeases.use;

/** The folder for photos that the user has picked on this device. */
export const getPickedPhotoFolder = (owner: string) => getOwnerFolder(documentsFolder, 'keepsake', owner);
/** The folder for copies of photos that are on the server. */
export const getPhotoCopyFolder = (owner: string) => getOwnerFolder(documentsFolder, 'keepsake copy', owner);
export const getKeepsakePhotoFolders = (owner: string) => [
  getPickedPhotoFolder(owner),
  getPhotoCopyFolder(owner),
];

const runWithPhotoAccess = <T>(owner: string, task: () => Promise<T>) =>
  withKeepsakePhotoLease(owner, () => withLocalOwnerAccess(owner, task));

export function keepsakePhotoMime(bytes: Uint8Array): PhotoType {
  if (bytes.length > MAX_PHOTO_BYTES) throw new Error('Ảnh vượt giới hạn 10 MB.');
  const type = detectPhotoType(bytes);
  if (!type) throw new Error('Định dạng ảnh không được hỗ trợ.');
  return type;
}

function throwIfNotInOwnerFolder(owner: string, uri: string): void {
  if (!isFileDirectlyInFolders(getKeepsakePhotoFolders(owner), uri))
    throw new Error('Ảnh không thuộc tài khoản hiện tại.');
}

/** Saves a photo as an encrypted file. `copyName`: the file name for a copy of a server photo. */
export const writeKeepsakePhoto = (owner: string, bytes: Uint8Array, copyName?: string): Promise<string> =>
  runWithPhotoAccess(owner, async () => {
    const mime = keepsakePhotoMime(bytes);
    requirePhotoWriteSpace(await getFreeSpace(), 3 * bytes.length);
    const uri = copyName
      ? `${getPhotoCopyFolder(owner)}${copyName}.enc`
      : `${getPickedPhotoFolder(owner)}${randomUuid()}.enc`;
    throwIfNotInOwnerFolder(owner, uri);
    if (!(await getFileInfo(uri))) await photoVault.write(owner, uri, createPhotoPayload(mime, bytes));
    return uri;
  });

export const readKeepsakePhoto = (owner: string, uri: string): Promise<PhotoPayload> =>
  runWithPhotoAccess(owner, async () => {
    throwIfNotInOwnerFolder(owner, uri);
    if (!uri.endsWith('.enc')) {
      // Older versions of the app saved photos without encryption.
      const bytes = await readBytes(uri);
      return createPhotoPayload(keepsakePhotoMime(bytes), bytes);
    }
    const photo = await photoVault.read(owner, uri);
    const firstBytes = fromBase64(photo.base64.slice(0, 16));
    if (keepsakePhotoMime(firstBytes) !== photo.mime) throw new Error('Ảnh mã hóa không hợp lệ.');
    return photo;
  });

/** Returns the photo as a data URI for an image component. */
export async function keepsakePhotoSource(owner: string, uri: string): Promise<string> {
  const { mime, base64 } = await readKeepsakePhoto(owner, uri);
  return `data:${mime};base64,${base64}`;
}

/** Deletes old photos that aren't used. Returns their number, or null if the photos are in use by another task. */
export const cleanupKeepsakePhotos = async (
  owner: string,
  listReferencedUris: () => Promise<string[]>,
  now?: number,
): Promise<number | null> =>
  cleanupPhotos({
    photoLeases,
    owner,
    photoFolders: getKeepsakePhotoFolders(owner),
    listReferencedUris,
    now,
  });

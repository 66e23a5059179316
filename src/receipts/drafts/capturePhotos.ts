import { getOwnerFolder } from '@/src/photos/ownerFolders';
import { createPhotoLeaseGate } from '@/src/photos/photoLeases';
import {
  detectPhotoType,
  MAX_PHOTO_BYTES,
  type PhotoType,
  requirePhotoWriteSpace,
} from '@/src/photos/photoPayload';
import { createPhotoVault } from '@/src/photos/photoVault';
import { fromBase64, randomUuid } from '@/src/platform/encryption';
import {
  cacheFolder,
  deleteFile,
  documentsFolder,
  getFileInfo,
  getFreeSpace,
  readBase64,
  writeBase64,
} from '@/src/platform/files';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import type { CaptureDraft } from './captureDraft';
import { createSmallReceiptImage } from './receiptImage';

/* Prevents a cleanup from deleting photos that are in use. Never use it inside `withLocalOwnerAccess`. */
export const capturePhotoLeases = createPhotoLeaseGate();

const photoVault = createPhotoVault('capture-photo', 'Ảnh bản nháp bị hỏng.');
const maxEncryptedPhotoBytes = 30_000_000;

export const photoTooLargeMessage = 'Ảnh vượt giới hạn 10 MB.';

export const getEncryptedPhotoFolder = (owner: string) => getOwnerFolder(documentsFolder, 'capture', owner);
export const getDecryptedPhotoFolder = (owner: string) => getOwnerFolder(cacheFolder, 'capture', owner);

/** Returns the id of an encrypted photo. Throws if the photo belongs to another owner. */
export function requireOwnPhotoId(owner: string, imageRef: string): string {
  const photoFolder = getEncryptedPhotoFolder(owner);
  const [, id] = /^([A-Za-z0-9_-]+)\.enc$/.exec(imageRef.slice(photoFolder.length)) ?? [];
  if (!id || !imageRef.startsWith(photoFolder)) throw new Error('Invalid owned capture image');
  return id;
}

export const photoExtensions: Record<PhotoType, string> = {
  'image/jpeg': '.jpg',
  'image/png': '.png',
  'image/webp': '.webp',
};

export interface CapturedPhoto {
  id: string;
  imageRef: string;
}

const getFileSize = async (uri: string) => (await getFileInfo(uri))?.size ?? 0;

/** Encrypts and stores a photo. If the photo is too large, it is resized first. */
export async function persistCaptureImage(owner: string, uri: string): Promise<CapturedPhoto> {
  const resizedPhoto = (await getFileSize(uri)) > MAX_PHOTO_BYTES ? await createSmallReceiptImage(uri) : null;
  try {
    return await withPhotoAccess(owner, () => encryptPhoto(owner, resizedPhoto ?? uri));
  } finally {
    if (resizedPhoto) await deleteFile(resizedPhoto).catch(() => {});
  }
}

async function encryptPhoto(owner: string, uri: string): Promise<CapturedPhoto> {
  const fileSizeBytes = await getFileSize(uri);
  if (fileSizeBytes <= 0 || fileSizeBytes > MAX_PHOTO_BYTES) throw new Error(photoTooLargeMessage);
  requirePhotoWriteSpace(await getFreeSpace(), 3 * fileSizeBytes);
  const photoBase64 = await readBase64(uri);
  const id = randomUuid();
  const imageRef = `${getEncryptedPhotoFolder(owner)}${id}.enc`;
  // Treats images of an unknown type as WebP images.
  const photoType = detectPhotoType(fromBase64(photoBase64.slice(0, 16))) ?? 'image/webp';
  await photoVault.write(owner, imageRef, { mime: photoType, base64: photoBase64 });
  return { id, imageRef };
}

/** Decrypts a photo into a temporary file and returns its URI. */
export async function restoreCaptureImage(owner: string, imageRef: string): Promise<string> {
  const id = requireOwnPhotoId(owner, imageRef);
  return withPhotoAccess(owner, async () => {
    const fileSizeBytes = (await getFileInfo(imageRef))?.size;
    if (fileSizeBytes === undefined || fileSizeBytes > maxEncryptedPhotoBytes)
      throw new Error('Không đọc được ảnh bản nháp.');
    requirePhotoWriteSpace(await getFreeSpace(), fileSizeBytes);
    const { mime: photoType, base64 } = await photoVault.read(owner, imageRef);
    const decryptedCopyUri = `${getDecryptedPhotoFolder(owner)}${id}${photoExtensions[photoType]}`;
    await writeBase64(decryptedCopyUri, base64);
    return decryptedCopyUri;
  });
}

export interface RestoredCapture {
  snapshot: CaptureDraft;
  imageUri: string | null;
  imageUnavailable: boolean;
}

/** Decrypts the photo of a draft. If that fails, the draft is returned without its photo. */
export async function restoreCaptureSnapshot(
  owner: string,
  snapshot: CaptureDraft,
  restoreImage = restoreCaptureImage,
): Promise<RestoredCapture> {
  const imageUri = await restoreImage(owner, snapshot.imageRef).catch(() => null);
  return { snapshot, imageUri, imageUnavailable: imageUri === null };
}

const withPhotoAccess = <T>(owner: string, task: () => Promise<T>) =>
  capturePhotoLeases.use(owner, () => withLocalOwnerAccess(owner, task));

import { ownerFolder } from '@/src/photos/ownerFolders';
import { createPhotoLeaseGate } from '@/src/photos/photoLeases';
import {
  MAX_PHOTO_BYTES,
  type PhotoType,
  photoTypeOf,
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
import { optimizedReceiptImage } from './receiptImage';

/*
 * Whoever touches a captured photo takes the lease first and the owner's turn within it; the other way round, a cleanup
 * and a capture would wait for each other for ever.
 */
export const capturePhotoLeases = createPhotoLeaseGate();

const photos = createPhotoVault('capture-photo', 'Ảnh bản nháp bị hỏng.');
const largestSealedPhoto = 30_000_000;

export const photoTooLargeMessage = 'Ảnh vượt giới hạn 10 MB.';

export const sealedPhotosOf = (owner: string) => ownerFolder(documentsFolder, 'capture', owner);
export const plainCopiesOf = (owner: string) => ownerFolder(cacheFolder, 'capture', owner);

/** Gives the photo's id when it is a sealed one of this owner. */
export function ownedPhotoId(owner: string, imageRef: string): string {
  const folder = sealedPhotosOf(owner);
  const [, id] = /^([A-Za-z0-9_-]+)\.enc$/.exec(imageRef.slice(folder.length)) ?? [];
  if (!id || !imageRef.startsWith(folder)) throw new Error('Invalid owned capture image');
  return id;
}

export const endingOf: Record<PhotoType, string> = {
  'image/jpeg': '.jpg',
  'image/png': '.png',
  'image/webp': '.webp',
};

export interface CapturedPhoto {
  id: string;
  imageRef: string;
}

const sizeOf = async (uri: string) => (await getFileInfo(uri))?.size ?? 0;

/**
 * Seals a photo that was taken or picked, made smaller where it is too large. It stays until a capture names it, or for a
 * day.
 */
export async function persistCaptureImage(owner: string, uri: string): Promise<CapturedPhoto> {
  const smaller = (await sizeOf(uri)) > MAX_PHOTO_BYTES ? await optimizedReceiptImage(uri) : null;
  try {
    return await withPhotos(owner, () => sealPhoto(owner, smaller ?? uri));
  } finally {
    if (smaller) await deleteFile(smaller).catch(() => {});
  }
}

async function sealPhoto(owner: string, uri: string): Promise<CapturedPhoto> {
  const size = await sizeOf(uri);
  if (size <= 0 || size > MAX_PHOTO_BYTES) throw new Error(photoTooLargeMessage);
  requirePhotoWriteSpace(await getFreeSpace(), 3 * size);
  const base64 = await readBase64(uri);
  const id = randomUuid();
  const imageRef = `${sealedPhotosOf(owner)}${id}.enc`;
  // A gallery holds more kinds than we know. They open all the same: whoever draws a photo looks into it.
  const mime = photoTypeOf(fromBase64(base64.slice(0, 16))) ?? 'image/webp';
  await photos.write(owner, imageRef, { mime, base64 });
  return { id, imageRef };
}

/** Makes a plain copy of a sealed photo, for whatever cannot open the seal, and gives its address. */
export async function restoreCaptureImage(owner: string, imageRef: string): Promise<string> {
  const id = ownedPhotoId(owner, imageRef);
  return withPhotos(owner, async () => {
    const size = (await getFileInfo(imageRef))?.size;
    if (size === undefined || size > largestSealedPhoto) throw new Error('Không đọc được ảnh bản nháp.');
    requirePhotoWriteSpace(await getFreeSpace(), size);
    const { mime, base64 } = await photos.read(owner, imageRef);
    const copy = `${plainCopiesOf(owner)}${id}${endingOf[mime]}`;
    await writeBase64(copy, base64);
    return copy;
  });
}

export interface RestoredCapture {
  snapshot: CaptureDraft;
  imageUri: string | null;
  imageUnavailable: boolean;
}

/** A capture whose photo is lost is still worth its fields. */
export async function restoreCaptureSnapshot(
  owner: string,
  snapshot: CaptureDraft,
  restoreImage = restoreCaptureImage,
): Promise<RestoredCapture> {
  const imageUri = await restoreImage(owner, snapshot.imageRef).catch(() => null);
  return { snapshot, imageUri, imageUnavailable: imageUri === null };
}

const withPhotos = <T>(owner: string, task: () => Promise<T>) =>
  capturePhotoLeases.use(owner, () => withLocalOwnerAccess(owner, task));

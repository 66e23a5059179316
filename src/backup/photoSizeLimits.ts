import { MAX_PHOTO_BYTES } from '@/src/photos/photoPayload';

/** Limit for the total size of all photos in a backup. */
export const maxTotalPhotoBytes = 50_000_000;

/** Adds up the sizes of a backup's photos. Throws if they are too large. */
export function createPhotoSizeChecker() {
  const errorMessage = 'Ảnh trong bản sao vượt giới hạn.';
  let totalBytes = 0;
  const addToTotalBytes = (bytes: number) => {
    totalBytes += bytes;
    if (totalBytes > maxTotalPhotoBytes) throw new Error(errorMessage);
  };
  return {
    /** `makeGuestReceipt` checks the size of each receipt photo. */
    addReceipt: addToTotalBytes,
    addPhoto(bytes: number) {
      if (bytes > MAX_PHOTO_BYTES) throw new Error(errorMessage);
      addToTotalBytes(bytes);
    },
  };
}

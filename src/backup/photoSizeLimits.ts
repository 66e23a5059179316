import { MAX_PHOTO_BYTES } from '@/src/photos/photoPayload';

/** In bytes. Leaves the file around them below its own limit. */
export const mostPhotos = 50_000_000;

/** Adds up the photos of an opened backup, and fails once they are too large. */
export function photoScale() {
  const tooMuch = 'Ảnh trong bản sao vượt giới hạn.';
  let total = 0;
  const add = (bytes: number) => {
    total += bytes;
    if (total > mostPhotos) throw new Error(tooMuch);
  };
  return {
    /** Receipts bring a limit of their own. */
    receipt: add,
    photo(bytes: number) {
      if (bytes > MAX_PHOTO_BYTES) throw new Error(tooMuch);
      add(bytes);
    },
  };
}

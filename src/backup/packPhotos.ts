import { countDecodedBytes } from '@/src/platform/base64';
import { toUtf8 } from '@/src/platform/utf8';
import { maxTotalPhotoBytes } from './photoSizeLimits';

/** The title and date of the record that a photo belongs to. */
export interface PhotoTitleAndDate {
  title: string;
  /** A date, with or without a time. */
  date: string;
}

export interface PhotoToPack<Content extends { base64: string }> {
  titleAndDate: PhotoTitleAndDate;
  /** Returns null if the photo can never be read. Throws if a retry may succeed. */
  read(): Promise<Content | null>;
}

/** Asks the user whether to create the backup without these photos. */
export type ConfirmMissingPhotos = (photos: PhotoTitleAndDate[]) => Promise<boolean>;

export interface PackedPhotos<Content> {
  /** Contains null for each photo that isn't in the backup. */
  photoContents: (Content | null)[];
  /** Number of photos that didn't fit into the backup. */
  skippedPhotoCount: number;
}

/** Reads the photos for a backup, newest first, until the size limit is reached. Returns null if the user cancels. */
export async function packPhotos<Content extends { base64: string }>(
  photos: PhotoToPack<Content>[],
  records: object,
  confirmMissingPhotos: ConfirmMissingPhotos,
): Promise<PackedPhotos<Content> | null> {
  const photosNewestFirst = [...photos.entries()].sort(
    ([, a], [, b]) => Date.parse(b.titleAndDate.date) - Date.parse(a.titleAndDate.date),
  );
  const photoContents = photos.map((): Content | null => null);
  const unreadablePhotos: PhotoTitleAndDate[] = [];
  let remainingPhotoBytes = getMaxPhotoBytes(records);
  let skippedPhotoCount = 0;
  for (const [position, [index, photo]] of photosNewestFirst.entries()) {
    const photoContent = await photo.read();
    if (!photoContent) {
      unreadablePhotos.push(photo.titleAndDate);
      continue;
    }
    remainingPhotoBytes -= countDecodedBytes(photoContent.base64);
    if (remainingPhotoBytes < 0) {
      skippedPhotoCount = photosNewestFirst.length - position;
      break;
    }
    photoContents[index] = photoContent;
  }
  if (unreadablePhotos.length > 0 && !(await confirmMissingPhotos(unreadablePhotos))) return null;
  return { photoContents, skippedPhotoCount };
}

/** Size limit for records and photos before they are encrypted. */
const maxContentBytes = 72_000_000;

/** Returns how many bytes are left for photos in a backup with these records. */
function getMaxPhotoBytes(records: object): number {
  const recordBytes = toUtf8(JSON.stringify(records)).length;
  return Math.min(maxTotalPhotoBytes, ((maxContentBytes - recordBytes) * 3) / 4);
}

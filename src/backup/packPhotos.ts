import { decodedSize } from '@/src/platform/base64';
import { toUtf8 } from '@/src/platform/utf8';
import { mostPhotos } from './photoSizeLimits';

/** What a photo belongs to, as a person knows it. */
export interface PhotoOwner {
  title: string;
  /** A day, or a moment of it. */
  date: string;
}

export interface WantedPhoto<Content extends { base64: string }> {
  of: PhotoOwner;
  /** Null when it can't be read, now or later. Whatever may go better next time is a failure. */
  read(): Promise<Content | null>;
}

/** Asks whether a backup is worth making without these photos. */
export type GoOnWithout = (photos: PhotoOwner[]) => Promise<boolean>;

export interface PackedPhotos<Content> {
  /** In the order of the wanted ones; null for those that stay out. */
  contents: (Content | null)[];
  /** So many older ones found no room. */
  leftOut: number;
}

/**
 * Reads the photos of a backup, the newest first, until its room is used up. Null: the person would rather have no backup
 * than one without the photos that can't be read.
 */
export async function packPhotos<Content extends { base64: string }>(
  photos: WantedPhoto<Content>[],
  records: object,
  goOnWithout: GoOnWithout,
): Promise<PackedPhotos<Content> | null> {
  const newestFirst = [...photos.entries()].sort(
    ([, a], [, b]) => Date.parse(b.of.date) - Date.parse(a.of.date),
  );
  const contents = photos.map((): Content | null => null);
  const unreadable: PhotoOwner[] = [];
  let room = roomBeside(records);
  let leftOut = 0;
  for (const [place, [index, photo]] of newestFirst.entries()) {
    const content = await photo.read();
    if (!content) {
      unreadable.push(photo.of);
      continue;
    }
    room -= decodedSize(content.base64);
    if (room < 0) {
      leftOut = newestFirst.length - place;
      break;
    }
    contents[index] = content;
  }
  if (unreadable.length > 0 && !(await goOnWithout(unreadable))) return null;
  return { contents, leftOut };
}

/** Sealed, this comes to 96 of the 100 million letters that a file may have. The rest is for the words on receipts. */
const mostText = 72_000_000;

/** How many bytes of photos fit into a file beside these records. */
function roomBeside(records: object): number {
  const text = toUtf8(JSON.stringify(records)).length;
  return Math.min(mostPhotos, ((mostText - text) * 3) / 4);
}

import { msPerDay } from '@/src/ledger/timeZoneDays';
import { deleteFile, type ListedFile, listFolder } from '@/src/platform/files';
import { isFileDirectlyInFolders } from './ownerFolders';
import type { PhotoLeaseGate } from './photoLeases';

const maxDeletedFiles = 20;
const maxDeletedBytes = 20_000_000;

/** Selects up to 20 unused photos that can be deleted. Photos from the last 24 hours are never selected. */
export function selectPhotoOrphans<File extends Pick<ListedFile, 'uri' | 'size' | 'modifiedAt'>>(
  files: File[],
  folders: string[],
  referenced: ReadonlySet<string> | null | undefined,
  now: number,
): File[] {
  if (!referenced) return [];
  const unreferencedPhotos: File[] = [];
  let selectedByteCount = 0;
  for (const file of files) {
    const { uri, size, modifiedAt } = file;
    const isOldUnreferencedPhoto =
      isFileDirectlyInFolders(folders, uri) &&
      !referenced.has(uri) &&
      Number.isFinite(modifiedAt) &&
      modifiedAt > 0 &&
      now - modifiedAt >= msPerDay;
    if (
      !isOldUnreferencedPhoto ||
      !(size >= 0 && selectedByteCount + size <= maxDeletedBytes) ||
      unreferencedPhotos.length === maxDeletedFiles
    )
      continue;
    unreferencedPhotos.push(file);
    selectedByteCount += size;
  }
  return unreferencedPhotos;
}

interface CleanupOptions {
  photoLeases: PhotoLeaseGate;
  owner: string;
  photoFolders: string[];
  /** Returns the URIs of all photos that are still needed. */
  listReferencedUris(): Promise<Iterable<string>>;
  now?: number;
}

/** Deletes old photos that are no longer used. Returns the number of deleted photos. */
export const cleanupPhotos = ({
  photoLeases,
  owner,
  photoFolders,
  listReferencedUris,
  now = Date.now(),
}: CleanupOptions) =>
  photoLeases.clean(owner, async () => {
    // If the list of needed photos can't be read, no photo is deleted.
    const referencedUris = await listReferencedUris().then(
      (uris) => new Set(uris),
      () => null,
    );
    const files = referencedUris ? (await Promise.all(photoFolders.map(listFolder))).flat() : [];
    let deletedCount = 0;
    for (const { uri } of selectPhotoOrphans(files, photoFolders, referencedUris, now)) {
      await deleteFile(uri).then(
        () => {
          deletedCount += 1;
        },
        () => {},
      );
    }
    return deletedCount;
  });

import { dayMs } from '@/src/ledger/timeZoneDays';
import { deleteFile, type ListedFile, listFolder } from '@/src/platform/files';
import { isDirectlyIn } from './ownerFolders';
import type { PhotoLeaseGate } from './photoLeases';

const maxDeletedFiles = 20;
const maxDeletedBytes = 20_000_000;

/**
 * Selects up to 20 unreferenced photos that can be deleted. They must be at least a day old, because a new photo is
 * saved before the database refers to it.
 */
export function selectPhotoOrphans<File extends Pick<ListedFile, 'uri' | 'size' | 'modifiedAt'>>(
  files: File[],
  folders: string[],
  referenced: ReadonlySet<string> | null | undefined,
  now: number,
): File[] {
  if (!referenced) return [];
  const orphans: File[] = [];
  let totalBytes = 0;
  for (const file of files) {
    const { uri, size, modifiedAt } = file;
    const isOrphan =
      isDirectlyIn(folders, uri) &&
      !referenced.has(uri) &&
      Number.isFinite(modifiedAt) &&
      modifiedAt > 0 &&
      now - modifiedAt >= dayMs;
    if (
      !isOrphan ||
      !(size >= 0 && totalBytes + size <= maxDeletedBytes) ||
      orphans.length === maxDeletedFiles
    )
      continue;
    orphans.push(file);
    totalBytes += size;
  }
  return orphans;
}

interface CleanupOptions {
  leases: PhotoLeaseGate;
  owner: string;
  folders: string[];
  /** Returns the URIs of all photos that are still needed. */
  listReferencedUris(): Promise<Iterable<string>>;
  now?: number;
}

/**
 * Deletes old photos that nothing refers to. Returns the number of deleted photos, or null if the owner's photos are in
 * use.
 */
export const cleanupPhotos = ({
  leases,
  owner,
  folders,
  listReferencedUris,
  now = Date.now(),
}: CleanupOptions) =>
  leases.clean(owner, async () => {
    // If the list of needed photos can't be read, no photo is deleted.
    const referencedUris = await listReferencedUris().then(
      (uris) => new Set(uris),
      () => null,
    );
    const files = referencedUris ? (await Promise.all(folders.map(listFolder))).flat() : [];
    let deletedCount = 0;
    for (const { uri } of selectPhotoOrphans(files, folders, referencedUris, now)) {
      await deleteFile(uri).then(
        () => {
          deletedCount += 1;
        },
        () => {},
      );
    }
    return deletedCount;
  });

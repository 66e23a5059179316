import { dayMs } from '@/src/ledger/timeZoneDays';
import { deleteFile, type ListedFile, listFolder } from '@/src/platform/files';
import { isDirectlyIn } from './ownerFolders';
import type { PhotoLeaseGate } from './photoLeases';

const maxFiles = 20;
const maxBytes = 20_000_000;

/**
 * Selects the files that one cleanup may delete. They must be unreferenced and at least a day old, because a new photo
 * is saved before the database row that refers to it. `folders` must end in "/". If `referenced` is missing, no file is
 * selected.
 */
export function selectPhotoOrphans<File extends Pick<ListedFile, 'uri' | 'size' | 'modifiedAt'>>(
  files: File[],
  folders: string[],
  referenced: ReadonlySet<string> | null | undefined,
  now: number,
): File[] {
  if (!referenced) return [];
  const orphans: File[] = [];
  let bytes = 0;
  for (const file of files) {
    const { uri, size, modifiedAt } = file;
    const isOrphan =
      isDirectlyIn(folders, uri) &&
      !referenced.has(uri) &&
      Number.isFinite(modifiedAt) &&
      modifiedAt > 0 &&
      now - modifiedAt >= dayMs;
    if (!isOrphan || !(size >= 0 && bytes + size <= maxBytes) || orphans.length === maxFiles) continue;
    orphans.push(file);
    bytes += size;
  }
  return orphans;
}

interface CleanupOptions {
  leases: PhotoLeaseGate;
  owner: string;
  folders: string[];
  /** The URIs of all photos that are still referenced. */
  listInUse(): Promise<Iterable<string>>;
  now?: number;
}

/** Deletes old photos without a reference. Returns how many were deleted, or null if the owner's photos are in use. */
export const cleanupPhotos = ({ leases, owner, folders, listInUse, now = Date.now() }: CleanupOptions) =>
  leases.clean(owner, async () => {
    // If the references can't be read, any photo may still be needed, so none is deleted.
    const references = await listInUse().then(
      (uris) => new Set(uris),
      () => null,
    );
    const files = references ? (await Promise.all(folders.map(listFolder))).flat() : [];
    let deleted = 0;
    for (const { uri } of selectPhotoOrphans(files, folders, references, now)) {
      await deleteFile(uri).then(
        () => {
          deleted += 1;
        },
        () => {},
      );
    }
    return deleted;
  });

import { dayMs } from '@/src/ledger/timeZoneDays';
import { deleteFile, type ListedFile, listFolder } from '@/src/platform/files';
import { isDirectlyIn } from './ownerFolders';
import type { PhotoLeaseGate } from './photoLeases';

const mostFiles = 20;
const mostBytes = 20_000_000;

/**
 * The files that one cleanup may delete: nobody refers to them, and they are a day old, since the row that names a new
 * photo is written after it. `folders` end in "/"; without a set of references nothing is known to be an orphan.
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
    if (!isOrphan || !(size >= 0 && bytes + size <= mostBytes) || orphans.length === mostFiles) continue;
    orphans.push(file);
    bytes += size;
  }
  return orphans;
}

interface PhotoStore {
  leases: PhotoLeaseGate;
  owner: string;
  folders: string[];
  /** The addresses of all photos that something names. */
  listInUse(): Promise<Iterable<string>>;
  now?: number;
}

/** Deletes old photos that nothing names; gives their number, or null when the owner's photos are in use. */
export const cleanupPhotos = ({ leases, owner, folders, listInUse, now = Date.now() }: PhotoStore) =>
  leases.clean(owner, async () => {
    // What cannot be read may name any photo, so then all of them stay.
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

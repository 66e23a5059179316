import type { ListedFile } from '@/src/platform/files';

const dayMs = 24 * 60 * 60 * 1000;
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
    const folder = folders.find((start) => uri.startsWith(start));
    const isOrphan =
      folder !== undefined &&
      /^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9]+)*$/.test(uri.slice(folder.length)) &&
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

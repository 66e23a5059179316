import { isDiskFull } from '@/src/platform/diskFull';
import { cacheFolder, deleteFile, getFileInfo, readStart, readText } from '@/src/platform/files';
import { type PickedFile, pickFile } from '@/src/platform/picker';
import { MAX_BACKUP_SIZE, wrongPassword } from '../envelope/backupEnvelope';

const largestExport = 11_000_000;

/** Why a chosen file can't be restored: keys of the texts. */
const problems = new Map([
  ...['fileUnreadable', 'fileTooLarge', 'guestFormatOnly', 'deviceBackup', 'passwordRequired'].map(
    (key) => [key, key] as const,
  ),
  [wrongPassword, 'passwordOrCorrupt'],
]);

export function backupValidationMessage(error: unknown): string {
  if (isDiskFull(error)) return 'diskFull';
  return problems.get((error as Error | null)?.message ?? '') ?? 'validationFailed';
}

export interface ChosenFile {
  name: string;
  text: string;
  /** An encrypted backup; every other file is taken for a plain export. */
  isSealed: boolean;
}

/** What is in it tells, and only then the name: mail and cloud storage change that as they like. */
async function isBackup({ uri, name }: PickedFile): Promise<boolean> {
  const [, format] = /"format"\s*:\s*"([^"]*)"/.exec(await readStart(uri, 1000)) ?? [];
  return format ? format.includes('backup') : name.toLowerCase().endsWith('.tandry');
}

/** Lets the person choose a file, and reads it. Null: they went back without one. */
export async function chooseFile(password: string, isCurrent: () => boolean): Promise<ChosenFile | null> {
  const file = await pickFile(MAX_BACKUP_SIZE);
  if (!file) return null;
  try {
    if (!isCurrent()) return null;
    const size = await sizeOf(file);
    const isSealed = await isBackup(file);
    if (isSealed && !password) throw new Error('passwordRequired');
    if (size > (isSealed ? MAX_BACKUP_SIZE : largestExport)) throw new Error('fileTooLarge');
    return { name: file.name, text: await readText(file.uri), isSealed };
  } finally {
    // The picker's copy: for a plain export, everybody's to read.
    if (cacheFolder && file.uri.startsWith(cacheFolder)) await deleteFile(file.uri).catch(() => {});
  }
}

/** Not every picker tells the size, or the right one. */
async function sizeOf({ uri, size = 0 }: PickedFile): Promise<number> {
  const found = await getFileInfo(uri);
  if (!found) throw new Error('fileUnreadable');
  return Math.max(size, found.size);
}

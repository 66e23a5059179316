import { isDiskFull } from '@/src/platform/diskFull';
import { cacheFolder, deleteFile, getFileInfo, readBeginningOfText, readText } from '@/src/platform/files';
import { type PickedFile, pickFile } from '@/src/platform/picker';
import { MAX_BACKUP_BYTES, wrongPasswordMessage } from '../envelope/backupEnvelope';

const maxExportBytes = 11_000_000;

/** The translation key for each error message. */
const messageKeyByError = new Map([
  ...['fileUnreadable', 'fileTooLarge', 'guestFormatOnly', 'deviceBackup', 'passwordRequired'].map(
    (key) => [key, key] as const,
  ),
  [wrongPasswordMessage, 'passwordOrCorrupt'],
]);

export function backupValidationMessage(error: unknown): string {
  if (isDiskFull(error)) return 'diskFull';
  return messageKeyByError.get((error as Error | null)?.message ?? '') ?? 'validationFailed';
}

export interface ChosenFile {
  name: string;
  text: string;
  /** True for an encrypted backup, false for an unencrypted export. */
  isEncrypted: boolean;
}

/** Checks the content before the file name, because other apps may rename the file. */
async function isEncryptedBackup({ uri, name }: PickedFile): Promise<boolean> {
  const [, format] = /"format"\s*:\s*"([^"]*)"/.exec(await readBeginningOfText(uri, 1000)) ?? [];
  return format ? format.includes('backup') : name.toLowerCase().endsWith('.tandry');
}

/** Lets the user select a file, and reads it. Returns null if the user cancels. */
export async function chooseBackupFile(
  password: string,
  isCurrent: () => boolean,
): Promise<ChosenFile | null> {
  const file = await pickFile(MAX_BACKUP_BYTES);
  if (!file) return null;
  try {
    if (!isCurrent()) return null;
    const fileSize = await getFileSize(file);
    const isEncrypted = await isEncryptedBackup(file);
    if (isEncrypted && !password) throw new Error('passwordRequired');
    if (fileSize > (isEncrypted ? MAX_BACKUP_BYTES : maxExportBytes)) throw new Error('fileTooLarge');
    return { name: file.name, text: await readText(file.uri), isEncrypted };
  } finally {
    // Deletes the temporary copy of the selected file, because it may contain unencrypted data.
    if (cacheFolder && file.uri.startsWith(cacheFolder)) await deleteFile(file.uri).catch(() => {});
  }
}

/** Some file pickers report a wrong size, so the size is also read from the file system. */
async function getFileSize({ uri, size = 0 }: PickedFile): Promise<number> {
  const fileInfo = await getFileInfo(uri);
  if (!fileInfo) throw new Error('fileUnreadable');
  return Math.max(size, fileInfo.size);
}

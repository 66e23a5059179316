import { pbkdf2Sha256 } from '@/src/platform/encryption';

export type BackupKeyDeriver = (password: string, salt: Uint8Array) => Promise<Uint8Array>;

/** A high number makes it slow to guess passwords. Never change it, or old backups can't be decrypted. */
const pbkdf2Iterations = 210_000;

const deriveKeyInJavaScript: BackupKeyDeriver = (password, salt) =>
  pbkdf2Sha256(new TextEncoder().encode(password), salt, pbkdf2Iterations, 32);

let deriveKey = deriveKeyInJavaScript;

/** Sets a faster function for creating keys. It must return the same keys as the JavaScript function. */
export function configureNativeBackupKey(deriver: BackupKeyDeriver): void {
  deriveKey = deriver;
}

export async function deriveBackupKey(password: string, salt: Uint8Array): Promise<Uint8Array> {
  if (!password || salt.length !== 32) throw new Error('Thông số mã hóa bản sao không hợp lệ.');
  const key = await deriveKey(password, salt);
  if (key.length !== 32) throw new Error('Khóa bản sao không hợp lệ.');
  return key;
}

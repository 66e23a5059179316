import { pbkdf2Sha256 } from '@/src/platform/encryption';

export type BackupKeyDeriver = (password: string, salt: Uint8Array) => Promise<Uint8Array>;

/** Makes guessing passwords slow. This number must never change, or existing backups can't be decrypted. */
const pbkdf2Iterations = 210_000;

const deriveKeyInJavaScript: BackupKeyDeriver = (password, salt) =>
  pbkdf2Sha256(new TextEncoder().encode(password), salt, pbkdf2Iterations, 32);

let deriveKey = deriveKeyInJavaScript;

/** Replaces the JavaScript function that derives keys by a faster one. Both must return the same keys. */
export function configureNativeBackupKey(deriver: BackupKeyDeriver): void {
  deriveKey = deriver;
}

export async function deriveBackupKey(password: string, salt: Uint8Array): Promise<Uint8Array> {
  if (!password || salt.length !== 32) throw new Error('Thông số mã hóa bản sao không hợp lệ.');
  const key = await deriveKey(password, salt);
  if (key.length !== 32) throw new Error('Khóa bản sao không hợp lệ.');
  return key;
}

import { pbkdf2Sha256 } from '@/src/platform/encryption';

export type BackupKeyDeriver = (password: string, salt: Uint8Array) => Promise<Uint8Array>;

/** So many that guessing passwords takes too long. Every file ever made depends on this number. */
const rounds = 210_000;

const keyInScript: BackupKeyDeriver = (password, salt) =>
  pbkdf2Sha256(new TextEncoder().encode(password), salt, rounds, 32);

let derive = keyInScript;

/** Puts something quicker in the place of the app's own derivation. It must come to the same keys. */
export function configureNativeBackupKey(deriver: BackupKeyDeriver): void {
  derive = deriver;
}

export async function deriveBackupKey(password: string, salt: Uint8Array): Promise<Uint8Array> {
  if (!password || salt.length !== 32) throw new Error('Thông số mã hóa bản sao không hợp lệ.');
  const key = await derive(password, salt);
  if (key.length !== 32) throw new Error('Khóa bản sao không hợp lệ.');
  return key;
}

import { androidApiLevel, optionalNativeModule } from '@/src/platform/device';
import { fromBase64, toBase64 } from '@/src/platform/encryption';
import { type BackupKeyDeriver, configureNativeBackupKey } from './backupKey';

/** The part of the Android app that derives the key. All texts are base64. */
export interface TandryBackupCrypto {
  deriveBackupKey(password: string, salt: string): Promise<string>;
}

/** Null: the derivation in script does it. */
export function phoneBackupKey(module: TandryBackupCrypto | null, apiLevel: number): BackupKeyDeriver | null {
  if (!module) {
    return async () => {
      throw new Error('Hãy cài APK TanDry mới nhất để dùng sao lưu mã hóa.');
    };
  }
  // Older phones have no PBKDF2 with SHA-256.
  if (apiLevel < 26) return null;
  return async (password, salt) =>
    fromBase64(await module.deriveBackupKey(toBase64(new TextEncoder().encode(password)), toBase64(salt)));
}

// A browser has no such level, and derives quickly by itself.
if (androidApiLevel !== null) {
  const deriver = phoneBackupKey(optionalNativeModule('TandryBackupCrypto'), androidApiLevel);
  if (deriver) configureNativeBackupKey(deriver);
}

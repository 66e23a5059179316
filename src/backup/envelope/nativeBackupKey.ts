import { androidApiLevel, getOptionalNativeModule } from '@/src/platform/device';
import { fromBase64, toBase64 } from '@/src/platform/encryption';
import { type BackupKeyDeriver, configureNativeBackupKey } from './backupKey';

/** The native module of the Android app that derives the key. All parameters and results are base64. */
export interface TandryBackupCrypto {
  deriveBackupKey(password: string, salt: string): Promise<string>;
}

/** Returns a function that derives keys natively, or null if the JavaScript implementation must be used. */
export function createNativeKeyDeriver(
  module: TandryBackupCrypto | null,
  apiLevel: number,
): BackupKeyDeriver | null {
  if (!module) {
    return async () => {
      throw new Error('Hãy cài APK TanDry mới nhất để dùng sao lưu mã hóa.');
    };
  }
  // Older versions of Android don't support PBKDF2 with SHA-256.
  if (apiLevel < 26) return null;
  return async (password, salt) =>
    fromBase64(await module.deriveBackupKey(toBase64(new TextEncoder().encode(password)), toBase64(salt)));
}

// Browsers have no Android API level, and use the JavaScript implementation.
if (androidApiLevel !== null) {
  const nativeKeyDeriver = createNativeKeyDeriver(
    getOptionalNativeModule('TandryBackupCrypto'),
    androidApiLevel,
  );
  if (nativeKeyDeriver) configureNativeBackupKey(nativeKeyDeriver);
}

import { androidApiLevel, getOptionalNativeModule } from '@/src/platform/device';
import { fromBase64, toBase64 } from '@/src/platform/encryption';
import { type BackupKeyDeriver, configureNativeBackupKey } from './backupKey';

/** Android code that creates the encryption key. All parameters and results are base64. */
export interface TandryBackupCrypto {
  deriveBackupKey(password: string, salt: string): Promise<string>;
}

/** Returns a function that creates keys with Android code, or null if the device doesn't support it. */
export function createNativeKeyDeriver(
  module: TandryBackupCrypto | null,
  apiLevel: number,
): BackupKeyDeriver | null {
  if (!module) {
    return async () => {
      throw new Error('Hãy cài APK TanDry mới nhất để dùng sao lưu mã hóa.');
    };
  }
  // Older versions of Android don't support this algorithm.
  if (apiLevel < 26) return null;
  return async (password, salt) =>
    fromBase64(await module.deriveBackupKey(toBase64(new TextEncoder().encode(password)), toBase64(salt)));
}

// Only Android has this native code.
if (androidApiLevel !== null) {
  const nativeKeyDeriver = createNativeKeyDeriver(
    getOptionalNativeModule('TandryBackupCrypto'),
    androidApiLevel,
  );
  if (nativeKeyDeriver) configureNativeBackupKey(nativeKeyDeriver);
}

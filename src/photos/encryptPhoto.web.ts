import { deviceKey } from '@/src/vault/localEncryption';
import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

/** Encrypts the photo in a worker, so that the page doesn't freeze. */
export async function encryptPhoto(photo: PhotoToEncrypt): Promise<void> {
  // The encryption key must exist before the worker starts. This prevents two different keys.
  await deviceKey();
  const worker = new Worker(new URL('./encryptionWorker', window.location.href));
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data: errorMessage }: MessageEvent<string | null>) =>
        errorMessage === null ? resolve() : reject(new Error(errorMessage));
      // If the worker can't be started, the page encrypts the photo itself.
      worker.onerror = () => writeEncryptedPhoto(photo).then(resolve, reject);
      worker.postMessage(photo);
    });
  } finally {
    worker.terminate();
  }
}

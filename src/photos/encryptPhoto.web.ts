import { deviceKey } from '@/src/vault/localEncryption';
import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

/** Encrypts the photo in a worker, because up to 10 MB would block the page. */
export async function encryptPhoto(photo: PhotoToEncrypt): Promise<void> {
  // Creates the encryption key if it is missing. Otherwise, the page and the worker could create different keys.
  await deviceKey();
  const worker = new Worker(new URL('./encryptionWorker', window.location.href));
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data: errorMessage }: MessageEvent<string | null>) =>
        errorMessage === null ? resolve() : reject(new Error(errorMessage));
      // If the worker's script can't be loaded, for example without a connection, the page encrypts the photo.
      worker.onerror = () => writeEncryptedPhoto(photo).then(resolve, reject);
      worker.postMessage(photo);
    });
  } finally {
    worker.terminate();
  }
}

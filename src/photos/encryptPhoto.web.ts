import { deviceKey } from '@/src/vault/localEncryption';
import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

/** Runs in a worker, because encoding and encrypting up to 10 MB would block the page. */
export async function encryptPhoto(photo: PhotoToEncrypt): Promise<void> {
  // Creates the key if there is none yet. Otherwise, the page and the worker could each create one.
  await deviceKey();
  const worker = new Worker(new URL('./encryptionWorker', window.location.href));
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data: errorMessage }: MessageEvent<string | null>) =>
        errorMessage === null ? resolve() : reject(new Error(errorMessage));
      // The worker's script may fail to load without a connection. The photo is then encrypted in the page.
      worker.onerror = () => writeEncryptedPhoto(photo).then(resolve, reject);
      worker.postMessage(photo);
    });
  } finally {
    worker.terminate();
  }
}

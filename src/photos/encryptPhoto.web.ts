import { deviceKey } from '@/src/vault/localEncryption';
import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

/** Beside the page: turning ten megabytes into bytes and into text again would hold up its drawing. */
export async function encryptPhoto(photo: PhotoToEncrypt): Promise<void> {
  // Where there is none yet, two threads at once might make two.
  await deviceKey();
  const worker = new Worker(new URL('./encryptionWorker', window.location.href));
  try {
    await new Promise<void>((resolve, reject) => {
      worker.onmessage = ({ data: failure }: MessageEvent<string | null>) =>
        failure === null ? resolve() : reject(new Error(failure));
      // Without a connection its script may be out of reach. The photo is kept all the same.
      worker.onerror = () => writeEncryptedPhoto(photo).then(resolve, reject);
      worker.postMessage(photo);
    });
  } finally {
    worker.terminate();
  }
}

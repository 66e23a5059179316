import { writeText } from '@/src/platform/files';
import { encryptLocalPayload } from '@/src/vault/localEncryption';
import type { PhotoPayload } from './photoPayload';

export interface PhotoToEncrypt {
  /** Where the encrypted file is saved. */
  uri: string;
  photo: PhotoPayload;
  /** Names the photo store and the owner. The photo can only be decrypted with the same context. */
  encryptionContext: string;
}

export async function writeEncryptedPhoto({ uri, photo, encryptionContext }: PhotoToEncrypt): Promise<void> {
  await writeText(uri, await encryptLocalPayload(photo, encryptionContext));
}

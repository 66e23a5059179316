import { writeText } from '@/src/platform/files';
import { encryptLocalPayload } from '@/src/vault/localEncryption';
import type { PhotoPayload } from './photoPayload';

export interface PhotoToEncrypt {
  /** Where the encrypted file is saved. */
  uri: string;
  photo: PhotoPayload;
  /** A text that contains the owner's id. The same text is needed to decrypt the photo. */
  encryptionContext: string;
}

export async function writeEncryptedPhoto({ uri, photo, encryptionContext }: PhotoToEncrypt): Promise<void> {
  await writeText(uri, await encryptLocalPayload(photo, encryptionContext));
}

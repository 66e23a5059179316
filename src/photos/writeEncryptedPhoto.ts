import { writeText } from '@/src/platform/files';
import { encryptLocalPayload } from '@/src/vault/localEncryption';
import type { PhotoPayload } from './photoPayload';

export interface PhotoToSeal {
  /** Where the sealed file is to lie. */
  uri: string;
  photo: PhotoPayload;
  context: string;
}

export async function writeSealedPhoto({ uri, photo, context }: PhotoToSeal): Promise<void> {
  await writeText(uri, await encryptLocalPayload(photo, context));
}

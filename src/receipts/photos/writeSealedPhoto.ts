import { writeText } from '@/src/platform/files';
import { encryptLocalPayload } from '@/src/vault/localSealing';
import { type PhotoType, photoPayload } from './photoPayload';

export interface PhotoToSeal {
  /** Where the sealed file is to lie. */
  uri: string;
  mime: PhotoType;
  bytes: Uint8Array;
  context: string;
}

export async function writeSealedPhoto({ uri, mime, bytes, context }: PhotoToSeal): Promise<void> {
  await writeText(uri, await encryptLocalPayload(photoPayload(mime, bytes), context));
}

import {
  AESEncryptionKey,
  AESSealedData,
  aesDecryptAsync,
  aesEncryptAsync,
  CryptoDigestAlgorithm,
  digest,
  getRandomValues,
  randomUUID,
} from 'expo-crypto';
import { pbkdf2InSlices } from './pbkdf2';

export { fromBase64, toBase64, toHex } from './base64';

// Not expo-crypto's getRandomBytes: in development it may fall back to Math.random.
export const randomBytes = (length: number): Uint8Array => getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => randomUUID();

/** Seals with AES-256-GCM; gives the ciphertext followed by its tag of 16 bytes. */
export async function sealAesGcm(
  key: Uint8Array,
  nonce: Uint8Array,
  plain: Uint8Array,
  context: Uint8Array,
): Promise<Uint8Array> {
  const sealed = await aesEncryptAsync(plain, await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
    additionalData: context,
  });
  return sealed.ciphertext({ includeTag: true });
}

/** Rejects when the key, the nonce, the context or any sealed byte is not the one it was sealed with. */
export async function openAesGcm(
  key: Uint8Array,
  nonce: Uint8Array,
  sealed: Uint8Array,
  context: Uint8Array,
): Promise<Uint8Array> {
  return aesDecryptAsync(AESSealedData.fromParts(nonce, sealed, 16), await AESEncryptionKey.import(key), {
    additionalData: context,
  });
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>));
}

/** Slow here: the phone's own modules have no key derivation, so it runs as script, a slice at a time. */
export const pbkdf2Sha256 = pbkdf2InSlices;

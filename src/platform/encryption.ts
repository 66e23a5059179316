import { pbkdf2Async } from '@noble/hashes/pbkdf2.js';
import { sha256 as sha256Steps } from '@noble/hashes/sha2.js';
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
import { decodedSize } from './base64';
import { fromUtf8Letters, toUtf8 } from './utf8';

export { fromBase64, toBase64, toHex } from './base64';

// Not expo-crypto's getRandomBytes: in development it may fall back to Math.random.
export const randomBytes = (length: number): Uint8Array => getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => randomUUID();

/** Seals with AES-256-GCM; gives the base64 of the ciphertext followed by its tag of 16 bytes. */
export async function encryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string> {
  const sealed = await aesEncryptAsync(toUtf8(text), await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
    additionalData: toUtf8(context),
  });
  // The whole begins with the nonce: 12 bytes, 16 letters. `ciphertext()` gives bytes on Android even when it is asked
  // for base64, and turning them into text is slow in script.
  return (await sealed.combined('base64')).slice(16);
}

/** Rejects when the key, the nonce, the context or any sealed byte is not the one it was sealed with. */
export async function decryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  sealed: string,
  context: string,
): Promise<string> {
  const plain = await aesDecryptAsync(
    AESSealedData.fromParts(nonce, sealed, 16),
    await AESEncryptionKey.import(key),
    { additionalData: toUtf8(context), output: 'base64' },
  );
  const letters = atob(plain);
  const length = decodedSize(sealed) - 16;
  // Android 9 and older take the tag for text: as many zeros follow. Elsewhere a cut would copy all of it for nothing.
  return fromUtf8Letters(letters.length > length ? letters.slice(0, length) : letters);
}

/** For what is too long to be held as a text, too. Gives the ciphertext followed by its tag of 16 bytes. */
export async function encryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const sealed = await aesEncryptAsync(bytes, await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
  });
  // The whole begins with the nonce. Asked for anything else, Android makes a copy.
  return (await sealed.combined()).subarray(nonce.length);
}

/** `sealed`: base64, since decoding it in script takes a phone half a minute. */
export async function decryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  sealed: string,
  tag: Uint8Array,
): Promise<Uint8Array> {
  const whole = AESSealedData.fromParts(nonce, sealed, tag);
  const plain = await aesDecryptAsync(whole, await AESEncryptionKey.import(key), { output: 'bytes' });
  // Android 9 and older take the tag for a part of the text: as many zeros follow it.
  return plain.subarray(0, whole.combinedSize - nonce.length - tag.length);
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>));
}

/** Slow here: the phone's own modules have no key derivation, so it runs as script, in slices between touches. */
export const pbkdf2Sha256 = (
  password: Uint8Array,
  salt: Uint8Array,
  rounds: number,
  length: number,
): Promise<Uint8Array> => pbkdf2Async(sha256Steps, password, salt, { c: rounds, dkLen: length });

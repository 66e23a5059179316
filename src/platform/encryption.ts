import { pbkdf2Async } from '@noble/hashes/pbkdf2.js';
import { sha256 as nobleSha256 } from '@noble/hashes/sha2.js';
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
import { fromUtf8BinaryString, toUtf8 } from './utf8';

export { fromBase64, toBase64, toHex } from './base64';

// Doesn't use getRandomBytes of expo-crypto, which may fall back to Math.random in development.
export const randomBytes = (length: number): Uint8Array => getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => randomUUID();

/** Encrypts with AES-256-GCM. Returns the ciphertext followed by the 16-byte tag, as base64. */
export async function encryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string> {
  const encrypted = await aesEncryptAsync(toUtf8(text), await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
    additionalData: toUtf8(context),
  });
  // The combined data starts with the nonce: 12 bytes, which are 16 base64 characters. `ciphertext()` isn't used,
  // because on Android it returns bytes even if base64 is requested, and encoding them in JavaScript is slow.
  return (await encrypted.combined('base64')).slice(16);
}

/** Rejects if the key, nonce or context is wrong, or if the encrypted data was changed. */
export async function decryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  encrypted: string,
  context: string,
): Promise<string> {
  const plaintext = await aesDecryptAsync(
    AESSealedData.fromParts(nonce, encrypted, 16),
    await AESEncryptionKey.import(key),
    { additionalData: toUtf8(context), output: 'base64' },
  );
  const binaryString = atob(plaintext);
  const length = decodedSize(encrypted) - 16;
  // Android 9 and older add 16 zeros, the length of the tag, to the text. They are cut off only if necessary, because
  // slice() copies the whole text.
  return fromUtf8BinaryString(binaryString.length > length ? binaryString.slice(0, length) : binaryString);
}

/** For data that is too large to hold as text as well. Returns the ciphertext followed by the 16-byte tag. */
export async function encryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const encrypted = await aesEncryptAsync(bytes, await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
  });
  // The combined data starts with the nonce. Android would copy the data for any other format.
  return (await encrypted.combined()).subarray(nonce.length);
}

/** `encrypted` is base64, because decoding it in JavaScript takes half a minute on a phone. */
export async function decryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  encrypted: string,
  tag: Uint8Array,
): Promise<Uint8Array> {
  const encryptedData = AESSealedData.fromParts(nonce, encrypted, tag);
  const plaintext = await aesDecryptAsync(encryptedData, await AESEncryptionKey.import(key), {
    output: 'bytes',
  });
  // Android 9 and older add as many zeros as the tag has bytes.
  return plaintext.subarray(0, encryptedData.combinedSize - nonce.length - tag.length);
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>));
}

/**
 * Slow, because Expo has no native key derivation. It runs in JavaScript, with pauses so that the app stays responsive.
 */
export const pbkdf2Sha256 = (
  password: Uint8Array,
  salt: Uint8Array,
  iterations: number,
  length: number,
): Promise<Uint8Array> => pbkdf2Async(nobleSha256, password, salt, { c: iterations, dkLen: length });

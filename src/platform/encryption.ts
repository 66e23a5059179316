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
import { countDecodedBytes } from './base64';
import { decodeUtf8BinaryString, toUtf8 } from './utf8';

export { fromBase64, toBase64, toHex } from './base64';

// `getRandomBytes` isn't used, because in development it may return insecure random numbers.
export const randomBytes = (length: number): Uint8Array => getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => randomUUID();

/** Encrypts with AES-256-GCM. Returns the ciphertext and the 16-byte authentication tag, as base64. */
export async function encryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string> {
  const encryptedData = await aesEncryptAsync(toUtf8(text), await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
    additionalData: toUtf8(context),
  });
  // Removes the nonce (16 characters). `ciphertext()` would not contain it, but can't return base64 on Android.
  return (await encryptedData.combined('base64')).slice(16);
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
  const plaintextLength = countDecodedBytes(encrypted) - 16;
  // Removes the 16 zeros that Android 9 and older add. Calls slice() only if needed, because it copies the text.
  return decodeUtf8BinaryString(
    binaryString.length > plaintextLength ? binaryString.slice(0, plaintextLength) : binaryString,
  );
}

/** Encrypts bytes with AES-256-GCM. Returns the ciphertext and the 16-byte authentication tag. */
export async function encryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const encryptedData = await aesEncryptAsync(bytes, await AESEncryptionKey.import(key), {
    nonce: { bytes: nonce },
  });
  // Removes the nonce at the start, without copying the data.
  return (await encryptedData.combined()).subarray(nonce.length);
}

/** `encrypted` is base64 text, which the phone's native code decodes. In JavaScript, that would take half a minute. */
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
  // Removes the zeros that Android 9 and older add at the end.
  return plaintext.subarray(0, encryptedData.combinedSize - nonce.length - tag.length);
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>));
}

/** Derives a key from a password. This is slow on phones, because it runs in JavaScript. */
export const pbkdf2Sha256 = (
  password: Uint8Array,
  salt: Uint8Array,
  iterations: number,
  length: number,
): Promise<Uint8Array> => pbkdf2Async(nobleSha256, password, salt, { c: iterations, dkLen: length });

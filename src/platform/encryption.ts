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

// `getRandomBytes` isn't used, because its random numbers aren't always secure.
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
  // Removes the nonce, which is the first 16 characters.
  return (await encryptedData.combined('base64')).slice(16);
}

/** Decrypts a text. Rejects if the key is wrong or the data was changed. */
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
  // Android 9 and older add 16 zeros at the end. They are removed here.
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
  // Removes the nonce at the start of the data.
  return (await encryptedData.combined()).subarray(nonce.length);
}

/** Decrypts bytes. `encrypted` is base64 text. */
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
  // Android 9 and older add zeros at the end. They are removed here.
  return plaintext.subarray(0, encryptedData.combinedSize - nonce.length - tag.length);
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>));
}

/** Creates an encryption key from a password. This is slow on phones. */
export const pbkdf2Sha256 = (
  password: Uint8Array,
  salt: Uint8Array,
  iterations: number,
  length: number,
): Promise<Uint8Array> => pbkdf2Async(nobleSha256, password, salt, { c: iterations, dkLen: length });

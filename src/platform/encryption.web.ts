import { fromBase64, toBase64 } from './base64';
import { memoizeAsync } from './memoizeAsync';
import { fromUtf8, toUtf8 } from './utf8';

export { fromBase64, toBase64, toHex } from './base64';

export const randomBytes = (length: number): Uint8Array => crypto.getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => crypto.randomUUID();

// Only changes the TypeScript type, not the data.
const toNonSharedBytes = (bytes: Uint8Array) => bytes as Uint8Array<ArrayBuffer>;

const importAesKey = (key: Uint8Array, usage: KeyUsage) =>
  crypto.subtle.importKey('raw', toNonSharedBytes(key), 'AES-GCM', false, [usage]);

const createAesParams = (nonce: Uint8Array, context: string) => ({
  name: 'AES-GCM',
  iv: toNonSharedBytes(nonce),
  additionalData: toNonSharedBytes(toUtf8(context)),
});

/** Texts with at least this many characters are encrypted in a worker, so that the page doesn't freeze. */
const minWorkerTextLength = 100_000;

const getEncryptionWorker = memoizeAsync(
  () =>
    new Promise<Worker>((resolve, reject) => {
      const worker = new Worker('/textEncryptionWorker.mjs', { type: 'module' });
      worker.onmessage = () => resolve(worker);
      worker.onerror = reject;
    }),
);

/** Encrypts or decrypts a text in a worker. Returns null if the text is short or the worker fails. */
async function runInWorker(
  usage: KeyUsage,
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string | null> {
  if (text.length < minWorkerTextLength) return null;
  const worker = await getEncryptionWorker().catch(() => null);
  if (!worker) return null;
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = ({ data }: MessageEvent<string | null>) => {
      port1.close();
      resolve(data);
    };
    worker.postMessage({ usage, key, nonce, text, context }, [port2]);
  });
}

/** Encrypts with AES-256-GCM. Returns the ciphertext and the 16-byte authentication tag, as base64. */
export async function encryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string> {
  const workerResult = await runInWorker('encrypt', key, nonce, text, context);
  if (workerResult !== null) return workerResult;
  const encryptedBuffer = await crypto.subtle.encrypt(
    createAesParams(nonce, context),
    await importAesKey(key, 'encrypt'),
    toNonSharedBytes(toUtf8(text)),
  );
  return toBase64(new Uint8Array(encryptedBuffer));
}

/** Decrypts a text. Rejects if the key is wrong or the data was changed. */
export async function decryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  encrypted: string,
  context: string,
): Promise<string> {
  const workerResult = await runInWorker('decrypt', key, nonce, encrypted, context);
  if (workerResult !== null) return workerResult;
  const plaintext = await crypto.subtle.decrypt(
    createAesParams(nonce, context),
    await importAesKey(key, 'decrypt'),
    toNonSharedBytes(fromBase64(encrypted)),
  );
  return fromUtf8(new Uint8Array(plaintext));
}

/** Encrypts bytes with AES-256-GCM. Returns the ciphertext and the 16-byte authentication tag. */
export async function encryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const encryptedBuffer = await crypto.subtle.encrypt(
    createAesParams(nonce, ''),
    await importAesKey(key, 'encrypt'),
    toNonSharedBytes(bytes),
  );
  return new Uint8Array(encryptedBuffer);
}

/** Decrypts bytes. `encrypted` is base64 text without the authentication tag. */
export async function decryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  encrypted: string,
  tag: Uint8Array,
): Promise<Uint8Array> {
  const encryptedData = await new Blob([
    toNonSharedBytes(fromBase64(encrypted)),
    toNonSharedBytes(tag),
  ]).arrayBuffer();
  return new Uint8Array(
    await crypto.subtle.decrypt(
      createAesParams(nonce, ''),
      await importAesKey(key, 'decrypt'),
      encryptedData,
    ),
  );
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest('SHA-256', toNonSharedBytes(bytes)));
}

export async function pbkdf2Sha256(
  password: Uint8Array,
  salt: Uint8Array,
  iterations: number,
  length: number,
): Promise<Uint8Array> {
  const key = await crypto.subtle.importKey('raw', toNonSharedBytes(password), 'PBKDF2', false, [
    'deriveBits',
  ]);
  const derivationParams = { name: 'PBKDF2', hash: 'SHA-256', salt: toNonSharedBytes(salt), iterations };
  return new Uint8Array(await crypto.subtle.deriveBits(derivationParams, key, length * 8));
}

import { fromBase64, toBase64 } from './base64';
import { memoizeAsync } from './memoizeAsync';
import { fromUtf8, toUtf8 } from './utf8';

export { fromBase64, toBase64, toHex } from './base64';

export const randomBytes = (length: number): Uint8Array => crypto.getRandomValues(new Uint8Array(length));

export const randomUuid = (): string => crypto.randomUUID();

// Web Crypto's types refuse memory that could be shared between threads; nothing in the app is.
const own = (bytes: Uint8Array) => bytes as Uint8Array<ArrayBuffer>;

const aesKey = (key: Uint8Array, use: KeyUsage) =>
  crypto.subtle.importKey('raw', own(key), 'AES-GCM', false, [use]);

const aesGcm = (nonce: Uint8Array, context: string) => ({
  name: 'AES-GCM',
  iv: own(nonce),
  additionalData: own(toUtf8(context)),
});

/** Ten thousand entries would hold up the page, though not a phone, whose cipher has a thread of its own. */
const longText = 100_000;

const sealingWorker = memoizeAsync(
  () =>
    new Promise<Worker>((resolve, reject) => {
      const worker = new Worker('/sealingWorker.mjs', { type: 'module' });
      worker.onmessage = () => resolve(worker);
      worker.onerror = reject;
    }),
);

/** Null where the text is short, or the worker can't do it. */
async function beside(
  use: KeyUsage,
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string | null> {
  if (text.length < longText) return null;
  const worker = await sealingWorker().catch(() => null);
  if (!worker) return null;
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = ({ data }: MessageEvent<string | null>) => {
      port1.close();
      resolve(data);
    };
    worker.postMessage({ use, key, nonce, text, context }, [port2]);
  });
}

/** Seals with AES-256-GCM; gives the base64 of the ciphertext followed by its tag of 16 bytes. */
export async function encryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  text: string,
  context: string,
): Promise<string> {
  const done = await beside('encrypt', key, nonce, text, context);
  if (done !== null) return done;
  const sealed = await crypto.subtle.encrypt(
    aesGcm(nonce, context),
    await aesKey(key, 'encrypt'),
    own(toUtf8(text)),
  );
  return toBase64(new Uint8Array(sealed));
}

/** Rejects when the key, the nonce, the context or any sealed byte is not the one it was sealed with. */
export async function decryptText(
  key: Uint8Array,
  nonce: Uint8Array,
  sealed: string,
  context: string,
): Promise<string> {
  const done = await beside('decrypt', key, nonce, sealed, context);
  if (done !== null) return done;
  const plain = await crypto.subtle.decrypt(
    aesGcm(nonce, context),
    await aesKey(key, 'decrypt'),
    own(fromBase64(sealed)),
  );
  return fromUtf8(new Uint8Array(plain));
}

/** Gives the ciphertext followed by its tag of 16 bytes. */
export async function encryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  bytes: Uint8Array,
): Promise<Uint8Array> {
  const sealed = await crypto.subtle.encrypt(aesGcm(nonce, ''), await aesKey(key, 'encrypt'), own(bytes));
  return new Uint8Array(sealed);
}

/** `sealed`: base64. */
export async function decryptBytes(
  key: Uint8Array,
  nonce: Uint8Array,
  sealed: string,
  tag: Uint8Array,
): Promise<Uint8Array> {
  const whole = await new Blob([own(fromBase64(sealed)), own(tag)]).arrayBuffer();
  return new Uint8Array(await crypto.subtle.decrypt(aesGcm(nonce, ''), await aesKey(key, 'decrypt'), whole));
}

export async function sha256(bytes: Uint8Array): Promise<Uint8Array> {
  return new Uint8Array(await crypto.subtle.digest('SHA-256', own(bytes)));
}

export async function pbkdf2Sha256(
  password: Uint8Array,
  salt: Uint8Array,
  rounds: number,
  length: number,
): Promise<Uint8Array> {
  const key = await crypto.subtle.importKey('raw', own(password), 'PBKDF2', false, ['deriveBits']);
  const derivation = { name: 'PBKDF2', hash: 'SHA-256', salt: own(salt), iterations: rounds };
  return new Uint8Array(await crypto.subtle.deriveBits(derivation, key, length * 8));
}

import { fromBase64, openText, randomBytes, sealText, toBase64 } from '@/src/platform/sealing';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { sharedAttempt } from '@/src/platform/sharedAttempt';

const keyItem = 'tandry_offline_cache_key_v1';
const envelopeMark = 'enc-v1:';

/**
 * The one key of this device, made on first use and kept for good. A stored key that is not one fails and stays as it
 * is: a new one in its place would lose everything that was sealed.
 */
export const deviceKey = sharedAttempt(async (): Promise<Uint8Array> => {
  const stored = await getSecret(keyItem);
  if (stored) return decode(stored, 32, 'Offline cache key is invalid.');
  const key = randomBytes(32);
  await setSecret(keyItem, toBase64(key));
  madeAt = new Date().toISOString();
  return key;
});

let madeAt = '';

/** When the key was made, if that was since the app started; else empty. What was sealed before then had another key. */
export const keyMadeAt = (): string => madeAt;

/** A value sealed with AES-256-GCM: both texts are base64, and the second ends in the authentication tag. */
export interface Sealed {
  nonce: string;
  ciphertext: string;
}

/** What was sealed with a context opens only with the same one. */
export async function sealJson(value: unknown, context = ''): Promise<Sealed> {
  const key = await deviceKey();
  const nonce = randomBytes(12);
  return { nonce: toBase64(nonce), ciphertext: await sealText(key, nonce, JSON.stringify(value), context) };
}

export async function openJson(sealed: Sealed, invalidNonce: string, context = ''): Promise<unknown> {
  const nonce = decode(sealed.nonce, 12, invalidNonce);
  return JSON.parse(await openText(await deviceKey(), nonce, sealed.ciphertext, context));
}

/** Seals a value as one text for a store of its own. The context names its owner and, where there is one, its record. */
export async function encryptLocalPayload(value: unknown, context: string): Promise<string> {
  const { nonce, ciphertext } = await sealJson(value, context);
  return `${envelopeMark}${nonce}:${ciphertext}`;
}

export async function decryptLocalPayload(text: string, context: string): Promise<unknown> {
  if (!isSealed(text)) return JSON.parse(text);
  const [, nonce, ciphertext, ...more] = text.split(':');
  if (nonce === undefined || ciphertext === undefined || more.length > 0) {
    throw new Error('Invalid encrypted local payload.');
  }
  return openJson({ nonce, ciphertext }, 'Invalid encrypted local nonce.', context);
}

/** Otherwise the text is plain JSON from the days before sealing. */
export function isSealed(text: string): boolean {
  return text.startsWith(envelopeMark);
}

function decode(base64: string, length: number, otherwise: string): Uint8Array {
  try {
    const bytes = fromBase64(base64);
    if (bytes.length === length) return bytes;
  } catch {}
  throw new Error(otherwise);
}

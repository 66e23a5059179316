import { createLock } from './locks';
import { memoizeAsync } from './memoizeAsync';
import { privateFiles } from './privateFiles';

interface SealedValue {
  nonce: Uint8Array<ArrayBuffer>;
  sealed: ArrayBuffer;
}

const inTurn = createLock();

/** Reads don't wait for each other, only for what was written before them: a start reads a dozen secrets. */
export async function getSecret(key: string): Promise<string | null> {
  await written();
  const value = await inStore<SealedValue | undefined>('values', 'readonly', (store) => store.get(key));
  if (!value) return null;
  const plain = await crypto.subtle.decrypt(
    algorithm(key, value.nonce),
    await found.sealingKey(),
    value.sealed,
  );
  return new TextDecoder().decode(plain);
}

const written = () => inTurn(async () => {});

export const setSecret = (key: string, text: string): Promise<void> =>
  inTurn(async () => {
    const nonce = crypto.getRandomValues(new Uint8Array(12));
    const plain = new TextEncoder().encode(text);
    const sealed = await crypto.subtle.encrypt(algorithm(key, nonce), await found.sealingKey(), plain);
    await inStore('values', 'readwrite', (store) => store.put({ nonce, sealed } satisfies SealedValue, key));
  });

export const deleteSecret = (key: string): Promise<void> =>
  inTurn(() => inStore('values', 'readwrite', (store) => store.delete(key)));

const algorithm = (key: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(key),
});

/** Made once. The browser uses it but never shows its bytes, not even to this page. */
async function findSealingKey(): Promise<CryptoKey> {
  // Where a browser has no private files, it has no sealing either: fail with the clearer of the two errors.
  await privateFiles();
  const read = () => inStore<CryptoKey | undefined>('keys', 'readonly', (store) => store.get('sealing'));
  const known = await read();
  if (known) return known;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // A second tab may have been quicker: the key that came first stays.
  await inStore('keys', 'readwrite', (store) => store.add(made, 'sealing')).catch(() => {});
  return (await read())!;
}

async function inStore<T>(
  name: 'values' | 'keys',
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest,
): Promise<T> {
  const database = await found.stores();
  const transaction = database.transaction(name, mode, { durability: 'strict' });
  const request = ask(transaction.objectStore(name));
  return new Promise<T>((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  });
}

function openStores(): Promise<IDBDatabase> {
  const opening = indexedDB.open('secrets', 1);
  opening.onupgradeneeded = () => {
    opening.result.createObjectStore('values');
    opening.result.createObjectStore('keys');
  };
  return new Promise((resolve, reject) => {
    opening.onsuccess = () => {
      // Somebody has cleared the browser's data.
      opening.result.onclose = () => {
        found = lookFor();
      };
      resolve(opening.result);
    };
    opening.onerror = () => reject(opening.error);
  });
}

/** Found once a page: that takes longer than reading a value. */
const lookFor = () => ({
  stores: memoizeAsync(openStores),
  sealingKey: memoizeAsync(findSealingKey),
});
let found = lookFor();

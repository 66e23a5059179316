import { createLock } from './locks';
import { memoizeAsync } from './memoizeAsync';
import { openPrivateFolder } from './privateFiles';

interface EncryptedValue {
  nonce: Uint8Array<ArrayBuffer>;
  sealed: ArrayBuffer;
}

const withWriteLock = createLock();

/** Reads a secret. Returns null if it doesn't exist. */
export async function getSecret(key: string): Promise<string | null> {
  await waitForWrites();
  const value = await runInStore<EncryptedValue | undefined>('values', 'readonly', (store) => store.get(key));
  if (!value) return null;
  const plaintext = await crypto.subtle.decrypt(
    createEncryptionParams(key, value.nonce),
    await connection.getEncryptionKey(),
    value.sealed,
  );
  return new TextDecoder().decode(plaintext);
}

const waitForWrites = () => withWriteLock(async () => {});

export const setSecret = (key: string, text: string): Promise<void> =>
  withWriteLock(async () => {
    const nonce = crypto.getRandomValues(new Uint8Array(12));
    const plaintext = new TextEncoder().encode(text);
    const ciphertext = await crypto.subtle.encrypt(
      createEncryptionParams(key, nonce),
      await connection.getEncryptionKey(),
      plaintext,
    );
    await runInStore('values', 'readwrite', (store) =>
      store.put({ nonce, sealed: ciphertext } satisfies EncryptedValue, key),
    );
  });

export const deleteSecret = (key: string): Promise<void> =>
  withWriteLock(() => runInStore('values', 'readwrite', (store) => store.delete(key)));

const createEncryptionParams = (key: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(key),
});

/** Returns the encryption key. If it doesn't exist yet, it is created. */
async function loadEncryptionKey(): Promise<CryptoKey> {
  // Throws an error if the browser isn't supported.
  await openPrivateFolder();
  const read = () => runInStore<CryptoKey | undefined>('keys', 'readonly', (store) => store.get('sealing'));
  const savedKey = await read();
  if (savedKey) return savedKey;
  const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // Errors are ignored, because another browser tab may have stored a key already.
  await runInStore('keys', 'readwrite', (store) => store.add(newKey, 'sealing')).catch(() => {});
  return (await read())!;
}

async function runInStore<T>(
  name: 'values' | 'keys',
  mode: IDBTransactionMode,
  createRequest: (store: IDBObjectStore) => IDBRequest,
): Promise<T> {
  const database = await connection.getDatabase();
  const transaction = database.transaction(name, mode, { durability: 'strict' });
  const request = createRequest(transaction.objectStore(name));
  return new Promise<T>((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  });
}

function openSecretsDatabase(): Promise<IDBDatabase> {
  const openRequest = indexedDB.open('secrets', 1);
  openRequest.onupgradeneeded = () => {
    openRequest.result.createObjectStore('values');
    openRequest.result.createObjectStore('keys');
  };
  return new Promise((resolve, reject) => {
    openRequest.onsuccess = () => {
      // Called if the user deletes the browser's data while the app is open.
      openRequest.result.onclose = () => {
        connection = createConnection();
      };
      resolve(openRequest.result);
    };
    openRequest.onerror = () => reject(openRequest.error);
  });
}

/** Opens the database and loads the encryption key. */
const createConnection = () => ({
  getDatabase: memoizeAsync(openSecretsDatabase),
  getEncryptionKey: memoizeAsync(loadEncryptionKey),
});
let connection = createConnection();

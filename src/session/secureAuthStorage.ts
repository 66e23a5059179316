import { createLock } from '@/src/platform/locks';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const CHUNK_LENGTH = 1800;
const MAX_CHUNKS = 100;

const toSafeKey = (key: string) => key.replace(/[^A-Za-z0-9._-]/g, '_');
const getCountKey = (key: string) => `${toSafeKey(key)}.chunks`;
const getChunkKeys = (key: string, from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from) }, (_, index) => `${toSafeKey(key)}.${from + index}`);

/** Returns the number of stored parts, or null if the text isn't a valid number. */
function parseChunkCount(storedChunkCount: string | null) {
  const count = storedChunkCount !== null && /^\d+$/.test(storedChunkCount) ? Number(storedChunkCount) : null;
  return count !== null && count <= MAX_CHUNKS ? count : null;
}

const countChunks = (value: string) => Math.ceil(value.length / CHUNK_LENGTH);

const withStorageLock = createLock();

/** Stores the session in several parts. A crash while the session is being saved can't damage it. */
export const secureAuthStorage = {
  getItem: (key: string): Promise<string | null> =>
    withStorageLock(async () => {
      const storedChunkCount = await getSecret(getCountKey(key));
      if (storedChunkCount === null) return getSecret(toSafeKey(key));
      const count = parseChunkCount(storedChunkCount);
      if (count === null) return null;
      const chunks = await Promise.all(getChunkKeys(key, 0, count).map(getSecret));
      return chunks.includes(null) ? null : chunks.join('');
    }),

  setItem: (key: string, value: string): Promise<void> =>
    withStorageLock(async () => {
      const storedChunkCount = await getSecret(getCountKey(key));
      if (storedChunkCount !== null) {
        await setSecret(toSafeKey(key), value);
        await deleteSecret(getCountKey(key));
      }

      const count = countChunks(value);
      const getChunk = (index: number) => value.slice(index * CHUNK_LENGTH, (index + 1) * CHUNK_LENGTH);
      await Promise.all(
        getChunkKeys(key, 0, count).map((chunkKey, index) => setSecret(chunkKey, getChunk(index))),
      );
      await setSecret(getCountKey(key), String(count));
      await deleteSecret(toSafeKey(key));
      await Promise.all(getChunkKeys(key, count, parseChunkCount(storedChunkCount) ?? 0).map(deleteSecret));
    }),

  removeItem: (key: string): Promise<void> =>
    withStorageLock(async () => {
      const storedChunkCount = await getSecret(getCountKey(key));
      const wholeValue = await getSecret(toSafeKey(key));
      // After a crash, the number of stored parts may be missing.
      const count =
        storedChunkCount === null ? countChunks(wholeValue ?? '') : parseChunkCount(storedChunkCount);
      // The number of parts must be deleted last. After a crash, it is needed to delete the remaining parts.
      await deleteSecret(toSafeKey(key));
      await Promise.all(getChunkKeys(key, 0, count ?? 0).map(deleteSecret));
      await deleteSecret(getCountKey(key));
    }),
};

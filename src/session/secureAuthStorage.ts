import { createLock } from '@/src/platform/locks';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const CHUNK_LENGTH = 1800;
const MAX_CHUNKS = 100;

const toSafeKey = (key: string) => key.replace(/[^A-Za-z0-9._-]/g, '_');
const getCountKey = (key: string) => `${toSafeKey(key)}.chunks`;
const getChunkKeys = (key: string, from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from) }, (_, index) => `${toSafeKey(key)}.${from + index}`);

/** Returns the number of chunks, or null if the stored text is invalid. */
function parseChunkCount(storedChunkCount: string | null) {
  const count = storedChunkCount !== null && /^\d+$/.test(storedChunkCount) ? Number(storedChunkCount) : null;
  return count !== null && count <= MAX_CHUNKS ? count : null;
}

const countChunks = (value: string) => Math.ceil(value.length / CHUNK_LENGTH);

const withStorageLock = createLock();

/**
 * Stores the session for the Supabase client, split into chunks. While the chunks are being written, another item
 * contains the whole session, so that a crash can't damage it.
 */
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
      // If the count is missing, a crash may have left some chunks, which must be deleted too.
      const count =
        storedChunkCount === null ? countChunks(wholeValue ?? '') : parseChunkCount(storedChunkCount);
      // Deletes the count last. Otherwise, a crash could leave the user signed in.
      await deleteSecret(toSafeKey(key));
      await Promise.all(getChunkKeys(key, 0, count ?? 0).map(deleteSecret));
      await deleteSecret(getCountKey(key));
    }),
};

import { createLock } from '@/src/platform/locks';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

const CHUNK_LENGTH = 1800;
const MAX_CHUNKS = 100;

const safeKey = (key: string) => key.replace(/[^A-Za-z0-9._-]/g, '_');
const countKey = (key: string) => `${safeKey(key)}.chunks`;
const chunkKeys = (key: string, from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from) }, (_, index) => `${safeKey(key)}.${from + index}`);

/** Returns the number of chunks, or null if the stored text is invalid. */
function parseChunkCount(storedCount: string | null) {
  const count = storedCount !== null && /^\d+$/.test(storedCount) ? Number(storedCount) : null;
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
      const storedCount = await getSecret(countKey(key));
      if (storedCount === null) return getSecret(safeKey(key));
      const count = parseChunkCount(storedCount);
      if (count === null) return null;
      const chunks = await Promise.all(chunkKeys(key, 0, count).map(getSecret));
      return chunks.includes(null) ? null : chunks.join('');
    }),

  setItem: (key: string, value: string): Promise<void> =>
    withStorageLock(async () => {
      const storedCount = await getSecret(countKey(key));
      if (storedCount !== null) {
        await setSecret(safeKey(key), value);
        await deleteSecret(countKey(key));
      }

      const count = countChunks(value);
      const getChunk = (index: number) => value.slice(index * CHUNK_LENGTH, (index + 1) * CHUNK_LENGTH);
      await Promise.all(
        chunkKeys(key, 0, count).map((chunkKey, index) => setSecret(chunkKey, getChunk(index))),
      );
      await setSecret(countKey(key), String(count));
      await deleteSecret(safeKey(key));
      await Promise.all(chunkKeys(key, count, parseChunkCount(storedCount) ?? 0).map(deleteSecret));
    }),

  removeItem: (key: string): Promise<void> =>
    withStorageLock(async () => {
      const storedCount = await getSecret(countKey(key));
      const wholeValue = await getSecret(safeKey(key));
      // If the count is missing, an interrupted write may have left some chunks.
      const count = storedCount === null ? countChunks(wholeValue ?? '') : parseChunkCount(storedCount);
      // The count is deleted last. Otherwise, a crash could bring back the session that is stored in a single item.
      await deleteSecret(safeKey(key));
      await Promise.all(chunkKeys(key, 0, count ?? 0).map(deleteSecret));
      await deleteSecret(countKey(key));
    }),
};

import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import { createLock } from './locks';

// Longer texts are split, because the phone's secure storage accepts only 2 kB per value.
const charsPerChunk = 1900;
const chunkCountPattern = /^pieces:(\d+)(:unfinished)?$/;
const getChunkKey = (key: string, index: number) => `${key}.piece-${index}`;

/** Prevents secrets from being read while they are being written. */
const withSecretsLock = createLock();

/** Reads a secret from the phone's secure storage. Returns null if it doesn't exist. */
export const getSecret = (key: string): Promise<string | null> =>
  withSecretsLock(async () => {
    const item = await getItemAsync(key);
    const [, chunkCount, unfinished] = chunkCountPattern.exec(item ?? '') ?? [];
    if (!chunkCount) return item;
    if (unfinished) return null;
    const chunks: (string | null)[] = [];
    for (let i = 0; i < Number(chunkCount); i += 1) chunks.push(await getItemAsync(getChunkKey(key, i)));
    return chunks.includes(null) ? null : JSON.parse(chunks.join(''));
  });

export const setSecret = (key: string, value: string): Promise<void> =>
  withSecretsLock(async () => {
    await deleteChunks(key);
    if (value.length <= charsPerChunk && isPrintableAscii(value) && !chunkCountPattern.test(value)) {
      await setItemAsync(key, value);
      return;
    }
    const asciiJson = toAsciiJson(value);
    const chunkCount = Math.ceil(asciiJson.length / charsPerChunk);
    await setItemAsync(key, `pieces:${chunkCount}:unfinished`);
    for (let i = 0; i < chunkCount; i += 1) {
      await setItemAsync(getChunkKey(key, i), asciiJson.slice(i * charsPerChunk, (i + 1) * charsPerChunk));
    }
    await setItemAsync(key, `pieces:${chunkCount}`);
  });

export const deleteSecret = (key: string): Promise<void> =>
  withSecretsLock(async () => {
    await deleteChunks(key);
    await deleteItemAsync(key);
  });

async function deleteChunks(key: string): Promise<void> {
  const [, chunkCount] = chunkCountPattern.exec((await getItemAsync(key)) ?? '') ?? [];
  if (!chunkCount) return;
  await setItemAsync(key, `pieces:${chunkCount}:unfinished`);
  for (let i = 0; i < Number(chunkCount); i += 1) await deleteItemAsync(getChunkKey(key, i));
}

const isPrintableAscii = (text: string) => /^[ -~]*$/.test(text);

/** Converts a text to JSON that contains only ASCII characters. */
const toAsciiJson = (value: string) =>
  JSON.stringify(value).replace(/[^ -~]/g, (c) => `\\u${c.charCodeAt(0).toString(16).padStart(4, '0')}`);

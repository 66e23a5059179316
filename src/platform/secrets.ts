import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import { createLock } from './locks';

// The phone's secure store holds up to 2 kB per value, so longer values are split into chunks.
const charsPerChunk = 1900;
const chunkCountPattern = /^pieces:(\d+)(:unfinished)?$/;
const getChunkKey = (key: string, index: number) => `${key}.piece-${index}`;

/** Runs one call at a time. Otherwise, getSecret() could read a half-written value. */
const withSecretsLock = createLock();

/** Returns null if nothing is stored under the key, or if writing the value was interrupted. */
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

/** Converts the text to JSON with only ASCII characters, so that it can be split anywhere. */
const toAsciiJson = (value: string) =>
  JSON.stringify(value).replace(/[^ -~]/g, (c) => `\\u${c.charCodeAt(0).toString(16).padStart(4, '0')}`);

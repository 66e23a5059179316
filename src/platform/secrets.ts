import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import { createLock } from './locks';

// The phone's secure store reliably holds values of up to 2 kB. Short ASCII values are stored unchanged. Others are
// split into chunks, and the item itself holds the number of chunks. While these are being written or deleted, it is
// marked as unfinished.
const charsPerChunk = 1900;
const chunkCountPattern = /^pieces:(\d+)(:unfinished)?$/;
const chunkKey = (key: string, index: number) => `${key}.piece-${index}`;

/** Only one call runs at a time. Otherwise, a read could get half of the chunks of another call. */
const withSecretsLock = createLock();

/** Null if nothing is stored under the key, or if writing the value was interrupted. */
export const getSecret = (key: string): Promise<string | null> =>
  withSecretsLock(async () => {
    const item = await getItemAsync(key);
    const [, count, unfinished] = chunkCountPattern.exec(item ?? '') ?? [];
    if (!count) return item;
    if (unfinished) return null;
    const chunks: (string | null)[] = [];
    for (let i = 0; i < Number(count); i += 1) chunks.push(await getItemAsync(chunkKey(key, i)));
    return chunks.includes(null) ? null : JSON.parse(chunks.join(''));
  });

export const setSecret = (key: string, value: string): Promise<void> =>
  withSecretsLock(async () => {
    await deleteChunks(key);
    if (value.length <= charsPerChunk && isPrintableAscii(value) && !chunkCountPattern.test(value)) {
      await setItemAsync(key, value);
      return;
    }
    const text = toAsciiJson(value);
    const count = Math.ceil(text.length / charsPerChunk);
    await setItemAsync(key, `pieces:${count}:unfinished`);
    for (let i = 0; i < count; i += 1) {
      await setItemAsync(chunkKey(key, i), text.slice(i * charsPerChunk, (i + 1) * charsPerChunk));
    }
    await setItemAsync(key, `pieces:${count}`);
  });

export const deleteSecret = (key: string): Promise<void> =>
  withSecretsLock(async () => {
    await deleteChunks(key);
    await deleteItemAsync(key);
  });

async function deleteChunks(key: string): Promise<void> {
  const [, count] = chunkCountPattern.exec((await getItemAsync(key)) ?? '') ?? [];
  if (!count) return;
  await setItemAsync(key, `pieces:${count}:unfinished`);
  for (let i = 0; i < Number(count); i += 1) await deleteItemAsync(chunkKey(key, i));
}

const isPrintableAscii = (text: string) => /^[ -~]*$/.test(text);

/**
 * Escapes all other characters, so that each character takes one byte and the text can be split anywhere, even inside
 * an emoji.
 */
const toAsciiJson = (value: string) =>
  JSON.stringify(value).replace(/[^ -~]/g, (c) => `\\u${c.charCodeAt(0).toString(16).padStart(4, '0')}`);

import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import { createLock } from './locks';

// The phone's store is sure of values up to 2 kB. A short value of plain letters lies there as it is; any other
// is cut into pieces beside an item that counts them, and that says so while they are being written or deleted.
const pieceLength = 1900;
const counted = /^pieces:(\d+)(:unfinished)?$/;
const pieceKey = (key: string, index: number) => `${key}.piece-${index}`;

/** One at a time, or a read could see another call's pieces half-way. */
const inTurn = createLock();

/** Null when nothing is stored under the key, or when writing it was never finished. */
export const getSecret = (key: string): Promise<string | null> =>
  inTurn(async () => {
    const item = await getItemAsync(key);
    const [, count, unfinished] = counted.exec(item ?? '') ?? [];
    if (!count) return item;
    if (unfinished) return null;
    const pieces: (string | null)[] = [];
    for (let i = 0; i < Number(count); i += 1) pieces.push(await getItemAsync(pieceKey(key, i)));
    return pieces.includes(null) ? null : JSON.parse(pieces.join(''));
  });

export const setSecret = (key: string, value: string): Promise<void> =>
  inTurn(async () => {
    await deletePieces(key);
    if (value.length <= pieceLength && isPlain(value) && !counted.test(value)) {
      await setItemAsync(key, value);
      return;
    }
    const text = plainJson(value);
    const count = Math.ceil(text.length / pieceLength);
    await setItemAsync(key, `pieces:${count}:unfinished`);
    for (let i = 0; i < count; i += 1) {
      await setItemAsync(pieceKey(key, i), text.slice(i * pieceLength, (i + 1) * pieceLength));
    }
    await setItemAsync(key, `pieces:${count}`);
  });

export const deleteSecret = (key: string): Promise<void> =>
  inTurn(async () => {
    await deletePieces(key);
    await deleteItemAsync(key);
  });

async function deletePieces(key: string): Promise<void> {
  const [, count] = counted.exec((await getItemAsync(key)) ?? '') ?? [];
  if (!count) return;
  await setItemAsync(key, `pieces:${count}:unfinished`);
  for (let i = 0; i < Number(count); i += 1) await deleteItemAsync(pieceKey(key, i));
}

const isPlain = (text: string) => /^[ -~]*$/.test(text);

/** One byte a character, so that the text can be cut anywhere, even through an emoji. */
const plainJson = (value: string) =>
  JSON.stringify(value).replace(/[^ -~]/g, (c) => `\\u${c.charCodeAt(0).toString(16).padStart(4, '0')}`);

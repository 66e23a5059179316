import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { turns } from '@/src/platform/turns';

const PIECE_LENGTH = 1800;
const MAX_PIECES = 100;

const safeKey = (key: string) => key.replace(/[^A-Za-z0-9._-]/g, '_');
const countKey = (key: string) => `${safeKey(key)}.chunks`;
const pieceKeys = (key: string, from: number, to: number) =>
  Array.from({ length: Math.max(0, to - from) }, (_, index) => `${safeKey(key)}.${from + index}`);

/** Null for a count that cannot be right. */
function readCount(stored: string | null) {
  const count = stored !== null && /^\d+$/.test(stored) ? Number(stored) : null;
  return count !== null && count <= MAX_PIECES ? count : null;
}

const inTurn = turns();

/**
 * Where the hosted backend's client keeps the session: in numbered pieces beside an item that counts them.
 * The count is missing while pieces are written, so that a write that stops half-way reads back as nothing
 * and not as old and new mixed.
 */
export const secureAuthStorage = {
  getItem: (key: string): Promise<string | null> =>
    inTurn(async () => {
      const stored = await getSecret(countKey(key));
      // Early installations have the whole value in one item.
      if (stored === null) return getSecret(safeKey(key));
      const count = readCount(stored);
      if (count === null) return null;
      const pieces = await Promise.all(pieceKeys(key, 0, count).map(getSecret));
      return pieces.includes(null) ? null : pieces.join('');
    }),

  setItem: (key: string, value: string): Promise<void> =>
    inTurn(async () => {
      const stored = await getSecret(countKey(key));
      if (stored !== null) await deleteSecret(countKey(key));

      const count = Math.ceil(value.length / PIECE_LENGTH);
      const pieceAt = (index: number) => value.slice(index * PIECE_LENGTH, (index + 1) * PIECE_LENGTH);
      await Promise.all(pieceKeys(key, 0, count).map((piece, index) => setSecret(piece, pieceAt(index))));
      await setSecret(countKey(key), String(count));
      await deleteSecret(safeKey(key));
      await Promise.all(pieceKeys(key, count, readCount(stored) ?? 0).map(deleteSecret));
    }),

  removeItem: (key: string): Promise<void> =>
    inTurn(async () => {
      const count = readCount(await getSecret(countKey(key))) ?? 0;
      await Promise.all(pieceKeys(key, 0, count).map(deleteSecret));
      await Promise.all([countKey(key), safeKey(key)].map(deleteSecret));
    }),
};

import { createLock } from '@/src/platform/locks';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';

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

const piecesOf = (value: string) => Math.ceil(value.length / PIECE_LENGTH);

const inTurn = createLock();

/**
 * Where the hosted backend's client keeps the session: in numbered pieces beside an item that counts them. Without a
 * count, one item holds the whole value. So it does while pieces are written: an app that ends at that moment finds the
 * old session or the new one, and nobody is signed out.
 */
export const secureAuthStorage = {
  getItem: (key: string): Promise<string | null> =>
    inTurn(async () => {
      const stored = await getSecret(countKey(key));
      if (stored === null) return getSecret(safeKey(key));
      const count = readCount(stored);
      if (count === null) return null;
      const pieces = await Promise.all(pieceKeys(key, 0, count).map(getSecret));
      return pieces.includes(null) ? null : pieces.join('');
    }),

  setItem: (key: string, value: string): Promise<void> =>
    inTurn(async () => {
      const stored = await getSecret(countKey(key));
      if (stored !== null) {
        await setSecret(safeKey(key), value);
        await deleteSecret(countKey(key));
      }

      const count = piecesOf(value);
      const pieceAt = (index: number) => value.slice(index * PIECE_LENGTH, (index + 1) * PIECE_LENGTH);
      await Promise.all(pieceKeys(key, 0, count).map((piece, index) => setSecret(piece, pieceAt(index))));
      await setSecret(countKey(key), String(count));
      await deleteSecret(safeKey(key));
      await Promise.all(pieceKeys(key, count, readCount(stored) ?? 0).map(deleteSecret));
    }),

  removeItem: (key: string): Promise<void> =>
    inTurn(async () => {
      const stored = await getSecret(countKey(key));
      const whole = await getSecret(safeKey(key));
      // Without a count, there may be the pieces of a write that was cut short.
      const count = stored === null ? piecesOf(whole ?? '') : readCount(stored);
      // In this order: without a count, the whole value would be good again.
      await deleteSecret(safeKey(key));
      await Promise.all(pieceKeys(key, 0, count ?? 0).map(deleteSecret));
      await deleteSecret(countKey(key));
    }),
};

import { categoryArt } from '@/src/design/categoryTile';

/** The colours of paper that pockets are cut from. A pocket's own colour hangs on the order. */
export const pocketTones = ['pocketCoral', 'pocketMint', 'pocketBlue', 'pocketLilac'] as const;

export interface PocketAppearance {
  /** A paper art; another version of the app may know more of them. */
  assetId: string;
  tone: (typeof pocketTones)[number];
}

/** By budget id. */
export type PocketAppearances = Record<string, PocketAppearance>;

/** What one owner chose on this device. */
export interface PocketAppearanceDocument {
  version: 1;
  owner: string;
  pockets: PocketAppearances;
}

export const pocketCapacity = 500;

const plainArts = ['food', 'transport', 'leisure', 'shopping'] as const;

/** The look of a pocket until somebody chooses one: always the same for the same pocket. */
export function defaultPocketAppearance(id: string, name: string): PocketAppearance {
  let hash = 0;
  for (const character of id) hash = (hash * 31 + character.charCodeAt(0)) % 2 ** 32;
  const index = hash % pocketTones.length;
  return { assetId: name ? categoryArt(null, name) : plainArts[index]!, tone: pocketTones[index]! };
}

/** Ids are keys of plain objects, where names like "constructor" are taken. */
const isId = (id: unknown): id is string =>
  typeof id === 'string' && /^[A-Za-z0-9_-]{1,200}$/.test(id) && !(id in Object.prototype);

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The same looks by the ids that pockets go by now. */
export function withCurrentIds(
  pockets: PocketAppearances,
  ids: ReadonlyMap<string, string>,
): PocketAppearances {
  const entries = Object.entries(pockets);
  if (!entries.some(([id]) => ids.has(id))) return pockets;
  return Object.fromEntries(entries.map(([id, look]) => [ids.get(id) ?? id, look]));
}

export function checkPocket(id: string, look: unknown): PocketAppearance {
  if (!isId(id)) throw new Error('Invalid pocket ID');
  const { assetId, tone } = isObject(look) ? look : {};
  const known = pocketTones.find((candidate) => candidate === tone);
  if (!isId(assetId) || !known) throw new Error('Invalid pocket appearance');
  return { assetId, tone: known };
}

/** The looks in what was stored for this owner. */
export function readPocketAppearances(stored: unknown, owner: string): PocketAppearances {
  if (stored == null) return {};
  const { version, owner: storedOwner, pockets } = isObject(stored) ? stored : {};
  const known = version === 1 && storedOwner === owner && isObject(pockets);
  if (!known || Object.keys(pockets).length > pocketCapacity) throw new Error('Invalid pocket preferences');
  return Object.fromEntries(Object.entries(pockets).map(([id, look]) => [id, checkPocket(id, look)]));
}

import { categoryArt } from '@/src/design/categoryTile';

/** The colors of budget cards. Their order determines the default colors, so don't change it. */
export const pocketTones = ['pocketCoral', 'pocketMint', 'pocketBlue', 'pocketLilac'] as const;

export interface PocketAppearance {
  /** The id of the budget's picture. */
  assetId: string;
  tone: (typeof pocketTones)[number];
}

/** The color and picture of each budget, by budget id. */
export type PocketAppearances = Record<string, PocketAppearance>;

/** The colors and pictures that a user has chosen for budgets. */
export interface PocketAppearanceDocument {
  version: 1;
  owner: string;
  pockets: PocketAppearances;
}

export const maxStoredAppearances = 500;

const defaultPictureIds = ['food', 'transport', 'leisure', 'shopping'] as const;

/** Returns the default color and picture of a budget. */
export function defaultPocketAppearance(id: string, name: string): PocketAppearance {
  let idHash = 0;
  for (const character of id) idHash = (idHash * 31 + character.charCodeAt(0)) % 2 ** 32;
  const toneIndex = idHash % pocketTones.length;
  return {
    assetId: name ? categoryArt(null, name) : defaultPictureIds[toneIndex]!,
    tone: pocketTones[toneIndex]!,
  };
}

/** Rejects ids such as "constructor", because every object has a property with this name. */
const isValidId = (id: unknown): id is string =>
  typeof id === 'string' && /^[A-Za-z0-9_-]{1,200}$/.test(id) && !(id in Object.prototype);

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Replaces the temporary ids of new budgets with the ids from the server. */
export function replaceDeviceIds(
  pockets: PocketAppearances,
  ids: ReadonlyMap<string, string>,
): PocketAppearances {
  const entries = Object.entries(pockets);
  if (!entries.some(([id]) => ids.has(id))) return pockets;
  return Object.fromEntries(entries.map(([id, appearance]) => [ids.get(id) ?? id, appearance]));
}

export function checkAppearance(id: string, appearance: unknown): PocketAppearance {
  if (!isValidId(id)) throw new Error('Invalid pocket ID');
  const { assetId, tone } = isObject(appearance) ? appearance : {};
  const knownTone = pocketTones.find((candidate) => candidate === tone);
  if (!isValidId(assetId) || !knownTone) throw new Error('Invalid pocket appearance');
  return { assetId, tone: knownTone };
}

/** Returns the stored colors and pictures. Throws if they are invalid. */
export function parseAppearances(stored: unknown, owner: string): PocketAppearances {
  if (stored == null) return {};
  const { version, owner: storedOwner, pockets } = isObject(stored) ? stored : {};
  const isValid = version === 1 && storedOwner === owner && isObject(pockets);
  if (!isValid || Object.keys(pockets).length > maxStoredAppearances)
    throw new Error('Invalid pocket preferences');
  return Object.fromEntries(
    Object.entries(pockets).map(([id, appearance]) => [id, checkAppearance(id, appearance)]),
  );
}

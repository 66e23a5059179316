import { turns } from '@/src/platform/turns';
import { readOfflineCache, writeOfflineCache } from '@/src/vault/offlineCache';
import {
  checkPocket,
  type PocketAppearance,
  type PocketAppearanceDocument,
  type PocketAppearances,
  pocketCapacity,
  readPocketAppearances,
} from './pocketAppearance';

interface PocketAppearanceFiles {
  read(owner: string): Promise<unknown>;
  write(owner: string, document: PocketAppearanceDocument): Promise<void>;
}

/** Keeps the looks of each owner's pockets. An owner's loads and saves run one after another. */
export function createPocketAppearanceStore({ read, write }: PocketAppearanceFiles) {
  const owners = new Map<string, { inTurn: ReturnType<typeof turns>; listeners: Set<() => void> }>();
  const deskOf = (owner: string) => {
    const desk = owners.get(owner) ?? { inTurn: turns(), listeners: new Set() };
    owners.set(owner, desk);
    return desk;
  };

  return {
    async load(owner: string | null): Promise<PocketAppearances> {
      if (!owner) throw new Error('Missing preference owner');
      return deskOf(owner).inTurn(async () => readPocketAppearances(await read(owner), owner));
    },

    /** A stored document that cannot be read is never written over. */
    async save(owner: string | null, id: string, look: PocketAppearance): Promise<void> {
      if (!owner) throw new Error('Missing preference owner');
      const { inTurn, listeners } = deskOf(owner);
      await inTurn(async () => {
        const chosen = checkPocket(id, look);
        const pockets = { ...readPocketAppearances(await read(owner), owner), [id]: chosen };
        if (Object.keys(pockets).length > pocketCapacity) {
          throw new Error('Pocket preference capacity reached');
        }
        await write(owner, { version: 1, owner, pockets });
      });
      for (const listener of [...listeners]) listener();
    },

    /** Tells of every successful save; gives the function that ends it. */
    subscribe(owner: string, listener: () => void): () => void {
      const { listeners } = deskOf(owner);
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

const resource = 'pocket-appearance';

export const pocketAppearanceStore = createPocketAppearanceStore({
  read: async (owner) => (await readOfflineCache(owner, resource))?.value,
  write: (owner, document) => writeOfflineCache(owner, resource, document),
});

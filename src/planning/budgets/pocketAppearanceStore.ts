import { createEncryptedStorage, createOwnerDocument, type OwnerStorage } from '@/src/vault/ownerDocument';
import {
  checkAppearance,
  maxStoredAppearances,
  type PocketAppearance,
  type PocketAppearanceDocument,
  type PocketAppearances,
  parseAppearances,
  replaceDeviceIds,
} from './pocketAppearance';

/** Creates a store for the colors and pictures of budgets. */
export function createPocketAppearanceStore(storage: OwnerStorage) {
  const appearanceDocumentStore = createOwnerDocument<PocketAppearanceDocument>(storage, (stored, owner) => ({
    version: 1,
    owner,
    pockets: parseAppearances(stored, owner),
  }));

  return {
    async load(owner: string | null): Promise<PocketAppearances> {
      if (!owner) throw new Error('Missing preference owner');
      return (await appearanceDocumentStore.load(owner)).pockets;
    },

    async save(owner: string | null, id: string, appearance: PocketAppearance): Promise<void> {
      if (!owner) throw new Error('Missing preference owner');
      await appearanceDocumentStore.change(owner, (document) => {
        const pockets = { ...document.pockets, [id]: checkAppearance(id, appearance) };
        if (Object.keys(pockets).length > maxStoredAppearances) {
          throw new Error('Pocket preference capacity reached');
        }
        return { ...document, pockets };
      });
    },

    /** Replaces the temporary ids of new budgets with the ids from the server. */
    async updateIds(owner: string, ids: ReadonlyMap<string, string>): Promise<void> {
      await appearanceDocumentStore.change(owner, (document) => {
        const pockets = replaceDeviceIds(document.pockets, ids);
        return pockets === document.pockets ? document : { ...document, pockets };
      });
    },

    subscribe: appearanceDocumentStore.subscribe,
  };
}

export const pocketAppearanceStore = createPocketAppearanceStore(createEncryptedStorage('pocket-appearance'));

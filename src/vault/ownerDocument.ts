import { turns } from '@/src/platform/turns';
import { readOfflineCache, writeOfflineCache } from './offlineCache';

/** Where one value of each owner is kept. */
export interface OwnerStorage {
  /** Nothing when none was ever written. */
  read(owner: string): Promise<unknown>;
  write(owner: string, value: unknown): Promise<void>;
}

/** A place of its own in the sealed cache. */
export const sealedStorage = (resource: string): OwnerStorage => ({
  read: async (owner) => (await readOfflineCache(owner, resource))?.value,
  write: (owner, value) => writeOfflineCache(owner, resource, value),
});

/**
 * One checked document for each owner. An owner's changes run one after another in turns of this document's own, and
 * what `check` refuses is never written over.
 */
export function ownerDocument<Document>(
  { read, write }: OwnerStorage,
  check: (stored: unknown, owner: string) => Document,
) {
  const owners = new Map<string, { inTurn: ReturnType<typeof turns>; listeners: Set<() => void> }>();
  const deskOf = (owner: string) => {
    const desk = owners.get(owner) ?? { inTurn: turns(), listeners: new Set() };
    owners.set(owner, desk);
    return desk;
  };
  const open = async (owner: string) => check(await read(owner), owner);

  return {
    /** Waits for the changes that were asked for before. */
    load: (owner: string): Promise<Document> => deskOf(owner).inTurn(() => open(owner)),

    /** Gives the document as it is stored afterwards. Giving back the very same document writes nothing. */
    change(owner: string, next: (document: Document) => Document | Promise<Document>): Promise<Document> {
      const { inTurn, listeners } = deskOf(owner);
      return inTurn(async () => {
        const before = await open(owner);
        const after = await next(before);
        if (after === before) return before;
        await write(owner, after);
        for (const listener of [...listeners]) {
          // Nobody who only listens can make a change fail that is stored.
          try {
            listener();
          } catch {}
        }
        return after;
      });
    },

    /** Tells of every change. A listener may ask for the document, but must not make the change wait for it. */
    subscribe(owner: string, listener: () => void): () => void {
      const { listeners } = deskOf(owner);
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

export type OwnerDocument<Document> = ReturnType<typeof ownerDocument<Document>>;

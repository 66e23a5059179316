import { demand } from '@/src/ledger/documentChecks';
import { isId } from '@/src/ledger/recordChecks';
import { turnsByOwner } from '@/src/platform/turns';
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

/** A storage that no other owner can be looked up in. */
export function forKnownOwners({ read, write }: OwnerStorage, complaint: string): OwnerStorage {
  const known = (owner: string) => {
    demand(isId(owner), complaint);
    return owner;
  };
  return {
    read: async (owner) => read(known(owner)),
    write: async (owner, value) => write(known(owner), value),
  };
}

/** What one turn may do with the document, as often as it needs to. */
export interface DocumentTurn<Document> {
  read(): Promise<Document>;
  /** Gives the document as it is stored then. */
  write(next: Document): Promise<Document>;
}

/**
 * One checked document for each owner. An owner's changes run one after another in turns of this document's own, and
 * what `check` refuses is neither written nor written over.
 */
export function ownerDocument<Document>(
  storage: OwnerStorage,
  check: (stored: unknown, owner: string) => Document,
) {
  const turnOf = turnsByOwner();
  const listeners = new Map<string, Set<() => void>>();

  /** Whatever the work waits for, all other turns of the owner wait for it too. */
  const inTurn = <Result>(
    owner: string,
    work: (turn: DocumentTurn<Document>) => Promise<Result>,
  ): Promise<Result> => {
    const read = async () => check(await storage.read(owner), owner);
    const write = async (next: Document) => {
      const checked = check(next, owner);
      await storage.write(owner, checked);
      for (const listener of [...(listeners.get(owner) ?? [])]) {
        // Nobody who only listens can make a change fail that is stored.
        try {
          listener();
        } catch {}
      }
      return checked;
    };
    return turnOf(owner, () => work({ read, write }));
  };

  return {
    inTurn,

    /** Waits for the changes that were asked for before. */
    load: (owner: string): Promise<Document> => inTurn(owner, ({ read }) => read()),

    /** Gives the document as it is stored afterwards. Giving back the very same document writes nothing. */
    change: (owner: string, next: (document: Document) => Document | Promise<Document>): Promise<Document> =>
      inTurn(owner, async ({ read, write }) => {
        const before = await read();
        const after = await next(before);
        return after === before ? before : write(after);
      }),

    /** Tells of every change. A listener may ask for the document, but must not make the change wait for it. */
    subscribe(owner: string, listener: () => void): () => void {
      const followers = listeners.get(owner) ?? new Set();
      listeners.set(owner, followers.add(listener));
      return () => {
        followers.delete(listener);
      };
    },
  };
}

export type OwnerDocument<Document> = ReturnType<typeof ownerDocument<Document>>;

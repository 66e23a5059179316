import type { GuestFinance } from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { randomUuid } from '@/src/platform/sealing';
import type { CollectionRecord, CollectionRules, CollectionWrites } from './collectionRules';
import type { GuestChange } from './guestFinanceStore';

export type GuestCommit = (change: GuestChange) => Promise<GuestFinance>;

/** How records change in device-only mode. Each change looks at the document that it finds when its turn comes. */
export function guestWrites<
  Item extends CollectionRecord,
  Create,
  Update extends { expectedVersion: number },
>(
  { record, list, make, changed, check }: CollectionRules<Item, Create>,
  commit: GuestCommit,
): CollectionWrites<Item, Create, Update> {
  const upsert = (value: Item) => ({ type: `${record}.upsert`, value }) as GuestMutation;
  const find = (document: GuestFinance, id: string, expectedVersion: number) =>
    findEdited(document[list] as Item[], id, expectedVersion, changed);

  return {
    async create(request) {
      const made = make(request, randomUuid(), new Date().toISOString());
      await commit((latest) => {
        check?.(latest, made);
        return upsert(made);
      });
      return made;
    },

    async update(id, { expectedVersion, ...fields }) {
      const document = await commit((latest) => {
        const old = find(latest, id, expectedVersion);
        const updatedAt = new Date().toISOString();
        const edited = { ...old, ...fields, version: old.version + 1, updatedAt };
        check?.(latest, edited);
        return upsert(edited);
      });
      return find(document, id, expectedVersion + 1);
    },

    async archive(id, expectedVersion) {
      await commit((latest) => {
        find(latest, id, expectedVersion);
        return { type: `${record}.archive`, id };
      });
    },
  };
}

/** The record as the person saw it when the edit began; otherwise fails with the sentence that says so. */
export function findEdited<Item extends CollectionRecord>(
  list: Item[],
  id: string,
  expectedVersion: number,
  changed: string,
): Item {
  const stored = list.find((item) => item.id === id);
  if (stored?.version !== expectedVersion) throw new Error(changed);
  return stored;
}
